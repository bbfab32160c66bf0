import koffi from 'koffi'
import type { FrameSize } from '../../core/player/surface'
import { renderParameterList } from './libmpv'
import {
  allocate,
  bytesAt,
  free,
  lazily,
  loadLibrary,
  nativeNumber,
  nativeText,
  type Pointer,
} from './nativeMemory'

const rgbx = 2
const halfColour = 2
/**
 * JPEG quality, lower for very large pictures: with pixels as small as in 4K, nobody sees the difference, and it saves
 * a quarter of the work, here and in the page.
 */
const qualityFor = ({ width, height }: FrameSize) => (width * height > 2560 * 1440 ? 80 : 90)
/**
 * Keeps the output buffer instead of reallocating it, and uses the fast transform, which costs no visible quality here.
 */
const flags = 1024 | 2048

const turbojpeg = lazily(() => {
  const library = loadLibrary('The picture packer libturbojpeg', 'libturbojpeg.so.0')
  return {
    create: library.func('void *tjInitCompress()'),
    destroy: library.func('int tjDestroy(void *packer)'),
    mostBytes: library.func('ulong tjBufSize(int width, int height, int colour)'),
    pack: library.func(
      'int tjCompress2(void *packer, void *pixels, int width, int pitch, int height, int format, void *jpeg, void *length, int colour, int quality, int flags)',
    ),
  }
})

/** Memory for one picture: the engine renders into it, then it is packed as a JPEG. */
export class FrameBuffer {
  #jpeg = turbojpeg()
  #packer: Pointer = this.#jpeg.create()
  #size: FrameSize = { width: 0, height: 0 }
  #dimensions: Pointer = koffi.alloc('int', 2)
  #stride: Pointer = koffi.alloc('size_t', 1)
  #pixels = new GrowingMemory()
  #packed = new GrowingMemory()
  #packedAddress: Pointer = koffi.alloc('void *', 1)
  #packedLength: Pointer = koffi.alloc('ulong', 1)

  /** The engine's parameters for rendering a picture of the current size. */
  parameters: Pointer = 0n

  fit(size: FrameSize) {
    const { width, height } = size
    if (width === this.#size.width && height === this.#size.height) return
    this.#size = size
    koffi.encode(this.#dimensions, 'int', [width, height], 2)
    koffi.encode(this.#stride, 'size_t', width * 4)
    this.#packed.fit(Number(this.#jpeg.mostBytes(width, height, halfColour)))
    if (this.#pixels.fit(width * height * 4 + 64)) this.#renewParameters()
  }

  /** Returns the rendered picture as a JPEG, copied from native memory. */
  async pack(): Promise<Buffer> {
    const { width, height } = this.#size
    koffi.encode(this.#packedAddress, 'void *', this.#packed.address)
    koffi.encode(this.#packedLength, 'ulong', this.#packed.bytes)
    const error = await new Promise<number>((resolve, reject) =>
      this.#jpeg.pack.async(
        this.#packer,
        this.#pixels.address,
        width,
        width * 4,
        height,
        rgbx,
        this.#packedAddress,
        this.#packedLength,
        halfColour,
        qualityFor(this.#size),
        flags,
        (failure: Error | null, result: number) => (failure ? reject(failure) : resolve(result)),
      ),
    )
    if (error) throw new Error('A frame could not be compressed')
    return Buffer.from(bytesAt(this.#packed.address, Number(koffi.decode(this.#packedLength, 'ulong'))))
  }

  dispose() {
    this.#jpeg.destroy(this.#packer)
    this.#pixels.dispose()
    this.#packed.dispose()
    for (const memory of [this.#dimensions, this.#stride, this.#packedAddress, this.#packedLength])
      free(memory)
    if (this.parameters) free(this.parameters)
  }

  #renewParameters() {
    if (this.parameters) free(this.parameters)
    this.parameters = renderParameterList({
      size: this.#dimensions,
      format: pixelFormat(),
      stride: this.#stride,
      pixels: this.#pixels.address,
      waitForTime: noWaiting(),
    })
  }
}

const pixelFormat = lazily(() => nativeText('rgb0'))
const noWaiting = lazily(() => nativeNumber(0))

/** Never shrinks: allocating and freeing large blocks would fragment the memory. */
class GrowingMemory {
  address: Pointer = 0n
  bytes = 0

  /** Makes room for this many bytes. Returns true if the memory had to move, which loses its content. */
  fit(bytes: number): boolean {
    if (bytes <= this.bytes) return false
    this.dispose()
    this.address = allocate(bytes)
    this.bytes = bytes
    return true
  }

  dispose() {
    if (this.bytes) free(this.address)
    this.bytes = 0
  }
}

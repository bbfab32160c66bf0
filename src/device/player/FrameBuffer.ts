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
const quality = 90
/** The output buffer stays ours; the quick transform costs no visible quality at this setting. */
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

/** Room for one picture on its way: the engine renders into it, then it is packed as a JPEG. */
export class FrameBuffer {
  #jpeg = turbojpeg()
  #packer: Pointer = this.#jpeg.create()
  #size: FrameSize = { width: 0, height: 0 }
  /** All native memory that belongs to the present size. */
  #memory: Pointer[] = []
  #pixels = 0n
  #packed = 0n
  #packedAddress = 0n
  #packedLength = 0n
  #mostBytes = 0

  /** What the engine needs to render a picture of this size. */
  parameters = 0n

  fit(size: FrameSize) {
    if (size.width === this.#size.width && size.height === this.#size.height) return
    this.#release()
    this.#size = size
    const { width, height } = size
    this.#mostBytes = Number(this.#jpeg.mostBytes(width, height, halfColour))
    this.#pixels = this.#keep(allocate(width * height * 4 + 64))
    this.#packed = this.#keep(allocate(this.#mostBytes))
    this.#packedAddress = this.#keep(koffi.alloc('void *', 1))
    this.#packedLength = this.#keep(koffi.alloc('ulong', 1))
    const dimensions = this.#keep(koffi.alloc('int', 2))
    const stride = this.#keep(koffi.alloc('size_t', 1))
    koffi.encode(dimensions, 'int', [width, height], 2)
    koffi.encode(stride, 'size_t', width * 4)
    this.parameters = this.#keep(
      renderParameterList({
        size: dimensions,
        format: this.#keep(nativeText('rgb0')),
        stride,
        pixels: this.#pixels,
        waitForTime: this.#keep(nativeNumber(0)),
      }),
    )
  }

  /** The rendered picture as a JPEG of its own memory. */
  async pack(): Promise<Buffer> {
    const { width, height } = this.#size
    koffi.encode(this.#packedAddress, 'void *', this.#packed)
    koffi.encode(this.#packedLength, 'ulong', this.#mostBytes)
    const error = await new Promise<number>((resolve, reject) =>
      this.#jpeg.pack.async(
        this.#packer,
        this.#pixels,
        width,
        width * 4,
        height,
        rgbx,
        this.#packedAddress,
        this.#packedLength,
        halfColour,
        quality,
        flags,
        (failure: Error | null, result: number) => (failure ? reject(failure) : resolve(result)),
      ),
    )
    if (error) throw new Error('A picture could not be packed')
    return Buffer.from(bytesAt(this.#packed, Number(koffi.decode(this.#packedLength, 'ulong'))))
  }

  dispose() {
    this.#release()
    this.#jpeg.destroy(this.#packer)
  }

  #keep(memory: Pointer) {
    this.#memory.push(memory)
    return memory
  }

  #release() {
    for (const memory of this.#memory.splice(0)) free(memory)
  }
}

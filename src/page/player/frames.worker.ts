import { log } from '../../core/log'
import type { SurfaceMessage, SurfaceText } from '../../core/player/surface'
import type { FramesReport, FramesRequest } from './VideoOutput'

/**
 * Decodes the pictures of one player outside the page's main thread, so that no pictures are lost while the page is
 * busy, and decoding doesn't slow down the page.
 */

interface ImageDecoder {
  decode(): Promise<{ image: VideoFrame }>
  close(): void
}
declare const ImageDecoder:
  | (new (init: {
      data: BufferSource
      type: string
      colorSpaceConversion: 'none'
    }) => ImageDecoder)
  | undefined

const report = (message: FramesReport, transfer: Transferable[] = []) =>
  self.postMessage(message, { transfer })
const reconnectDelayMs = 300

let socket: WebSocket | undefined
let frames: WritableStreamDefaultWriter<VideoFrame> | undefined
let lastDrawn = Promise.resolve()
let size: SurfaceMessage | undefined
let stream = ''

self.onmessage = ({ data }: MessageEvent<FramesRequest>) => {
  if ('size' in data) {
    size = data.size
    tell(size)
  } else {
    frames = data.track?.getWriter()
    connect(data.address)
  }
}

function connect(address: string) {
  socket = new WebSocket(address)
  socket.binaryType = 'arraybuffer'
  socket.onopen = () => size && tell(size)
  socket.onmessage = ({ data }: MessageEvent<ArrayBuffer | string>) => {
    if (typeof data !== 'string') return receive(data, stream)
    const text = JSON.parse(data) as SurfaceText
    if ('stream' in text) stream = text.stream
    else report(text)
  }
  // Reconnects after the player process has crashed. The new process knows this player by the same id.
  socket.onclose = () => setTimeout(connect, reconnectDelayMs, address)
}

function tell(message: SurfaceMessage) {
  if (socket?.readyState === WebSocket.OPEN) socket.send(JSON.stringify(message))
}

/** Decodes pictures in parallel but draws them in order. */
function receive(jpeg: ArrayBuffer, stream: string) {
  const unpacked = frames ? unpack(jpeg) : createImageBitmap(new Blob([jpeg]))
  lastDrawn = Promise.all([unpacked, lastDrawn])
    .then(([picture]) => draw(picture, stream))
    .catch(error => log.warn('A frame could not be shown:', error))
    .then(() => tell('shown'))
}

async function unpack(jpeg: ArrayBuffer): Promise<VideoFrame> {
  // Prefers `ImageDecoder`, which does half the work of `createImageBitmap` because it doesn't convert the colours.
  if (typeof ImageDecoder === 'undefined') {
    const bitmap = await createImageBitmap(new Blob([jpeg]))
    const frame = new VideoFrame(bitmap, { timestamp: 0 })
    bitmap.close()
    return frame
  }
  const decoder = new ImageDecoder({ data: jpeg, type: 'image/jpeg', colorSpaceConversion: 'none' })
  const { image } = await decoder.decode()
  decoder.close()
  return image
}

async function draw(picture: VideoFrame | ImageBitmap, stream: string) {
  if (picture instanceof ImageBitmap) return report({ drawn: stream, bitmap: picture }, [picture])
  const now = new VideoFrame(picture, { timestamp: performance.now() * 1000 })
  picture.close()
  await frames!.write(now)
  report({ drawn: stream })
}

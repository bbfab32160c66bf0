import type { WebSocket } from 'ws'
import {
  type FrameSize,
  frameSizeFor,
  type SurfaceMessage,
  type SurfaceText,
} from '../../core/player/surface'
import type { FrameSink, VideoRenderer } from './VideoRenderer'

/**
 * Maximum number of pictures in transit. The page decodes several in parallel when it is short of time; any more would
 * only arrive later.
 */
const mostUnderWay = 4

/**
 * Sends pictures and subtitles to a surface, the part of a page that shows a video. Sends no more pictures than the
 * page can draw.
 */
export class SurfaceLine implements FrameSink {
  readonly #socket: WebSocket
  #surface?: FrameSize & { cover: boolean }
  #underWay = 0
  #stream?: string

  constructor(socket: WebSocket, renderer: VideoRenderer) {
    this.#socket = socket
    socket.on('message', data => {
      const message = JSON.parse(String(data)) as SurfaceMessage
      if (message === 'shown') {
        this.#underWay = Math.max(0, this.#underWay - 1)
        renderer.sinkReady()
      } else {
        this.#surface = message
        renderer.refresh()
      }
    })
    socket.once('close', () => {
      if (renderer.sink === this) renderer.sink = undefined
    })
    renderer.sink = this
  }

  get room() {
    return mostUnderWay - this.#underWay
  }

  frameSize(video: FrameSize) {
    return frameSizeFor(video, this.#surface)
  }

  show(jpeg: Buffer, stream: string) {
    if (stream !== this.#stream) this.#tell({ stream })
    this.#stream = stream
    this.#underWay++
    this.#socket.send(jpeg)
  }

  showSubtitle(subtitle: string) {
    this.#tell({ subtitle })
  }

  close() {
    this.#socket.close()
  }

  #tell(text: SurfaceText) {
    this.#socket.send(JSON.stringify(text))
  }
}

import { log } from '../../core/log'
import type { FrameSize } from '../../core/player/surface'
import { FrameBuffer } from './FrameBuffer'
import { libmpv, type MpvCore, skipping, softwareRendering } from './libmpv'
import type { Pointer } from './nativeMemory'
import { PictureDetail } from './PictureDetail'

/** Where pictures go. It calls `VideoRenderer.sinkReady` when there is room again. */
export interface FrameSink {
  /** How many pictures it can take now. */
  readonly room: number
  /** How large a picture it needs of a video of this size. */
  frameSize(video: FrameSize): FrameSize
  show(jpeg: Buffer, stream: string): void
  /** Empty when nothing is said. */
  showSubtitle(text: string): void
}

const newFrame = 1n
/** One being rendered, one or two being packed: more would only add delay. */
const bufferCount = 3

/**
 * Turns what an engine plays into JPEG pictures, as many as its sink can take and no more. The engine hands out each
 * one 40 ms before its time, which is what the way to the screen takes: picture and sound meet there.
 */
export class VideoRenderer {
  #mpv = libmpv()
  #core: MpvCore
  #context: Pointer
  #idle = Array.from({ length: bufferCount }, () => new FrameBuffer())
  #lastShown: Promise<void> = Promise.resolve()
  /** The sink has not seen the newest picture. */
  #due = false
  #disposed = false
  #keepsSize = false
  readonly #detail = new PictureDetail()
  /** How many pictures nobody shall see. The engine hands out its last again and again while it opens another stream. */
  #held = 0
  #stream = ''
  #sink?: FrameSink
  #subtitle = ''
  video: FrameSize = { width: 0, height: 0 }

  constructor(core: MpvCore) {
    this.#core = core
    const created: [Pointer | null] = [null]
    if (this.#mpv.renderCreate(created, core.pointer, softwareRendering()) < 0) {
      throw new Error('libmpv can not render pictures')
    }
    this.#context = created[0]!
    this.#mpv.renderOnUpdate(this.#context, core.bell.function, core.bell.argument)
  }

  get sink() {
    return this.#sink
  }

  set sink(sink: FrameSink | undefined) {
    this.#sink = sink
    sink?.showSubtitle(this.#subtitle)
    this.refresh()
  }

  setSubtitle(text: string) {
    this.#subtitle = text
    this.#sink?.showSubtitle(text)
  }

  /** From now on pictures belong to this stream; there are none until `release`. */
  holdFor(stream: string) {
    this.#stream = stream
    this.#held = Number.POSITIVE_INFINITY
  }

  /** The stream has come to its first picture. Those that are left out are still on their way as they were before. */
  release({ leavingOut = 0 } = {}) {
    if (this.#held !== Number.POSITIVE_INFINITY) return
    this.#held = leavingOut
    if (!leavingOut) this.refresh()
  }

  /** Shows the present picture anew: the sink is ready again, or needs another size. */
  refresh() {
    if (this.#disposed) return
    this.#due = true
    this.#core.bell.ring()
  }

  /** The sink is ready for another picture: it gets the newest, if it has not had it. */
  sinkReady() {
    if (this.#due) this.refresh()
  }

  /** After each ring of the engine's bell. */
  async update() {
    const fresh = (BigInt(this.#mpv.renderUpdate(this.#context)) & newFrame) !== 0n
    if (!fresh && !this.#due) return
    const isWanted = this.#isWanted()
    const buffer = isWanted && this.#hasRoom() ? this.#idle.pop() : undefined
    if (fresh && isWanted) this.#detail.count(!buffer)
    if (!buffer) {
      // The engine waits for each picture to be taken: take it, so that time runs on.
      if (fresh) this.#mpv.render(this.#context, skipping())
      this.#due = !this.#held
      if (fresh && this.#held) this.#held--
      return
    }
    this.#due = false
    const stream = this.#stream
    const size = this.#detail.reduced(this.#sink!.frameSize(this.video))
    this.#choosePainter(size)
    buffer.fit(size)
    await new Promise(resolve => this.#mpv.render.async(this.#context, buffer.parameters, resolve))
    this.#deliver(buffer, stream)
  }

  /** Pictures that keep their size are drawn many times faster by other means, which smaller ones would suffer from. */
  #choosePainter({ width, height }: FrameSize) {
    const keepsSize = width === this.video.width && height === this.video.height
    if (keepsSize === this.#keepsSize) return
    this.#keepsSize = keepsSize
    this.#core.set('sws-allow-zimg', keepsSize ? 'no' : 'yes').catch(() => {})
    this.#core.set('sws-fast', keepsSize ? 'yes' : 'no').catch(() => {})
  }

  #isWanted() {
    return !this.#held && this.#sink !== undefined && this.video.width > 0 && this.video.height > 0
  }

  #hasRoom() {
    return this.#sink!.room > bufferCount - this.#idle.length
  }

  /** Packing goes on beside the rendering of the next picture; the order stays. */
  #deliver(buffer: FrameBuffer, stream: string) {
    const packed = buffer.pack()
    const before = this.#lastShown
    this.#lastShown = Promise.all([packed, before]).then(
      ([jpeg]) => {
        this.#idle.push(buffer)
        if (this.#disposed) return
        this.#sink?.show(jpeg, stream)
        this.sinkReady()
      },
      error => {
        this.#idle.push(buffer)
        log.error(`VideoRenderer: ${error}`)
      },
    )
  }

  /** Between two updates only, and before its engine goes. */
  async dispose() {
    this.#disposed = true
    this.#mpv.renderOnUpdate(this.#context, null, null)
    this.#mpv.renderFree(this.#context)
    await this.#lastShown
    for (const buffer of this.#idle.splice(0)) buffer.dispose()
  }
}

import { log } from '../../core/log'
import type { FrameSize } from '../../core/player/surface'
import { FrameBuffer } from './FrameBuffer'
import { libmpv, type MpvCore, skipping, softwareRendering } from './libmpv'
import type { Pointer } from './nativeMemory'
import { PictureDetail } from './PictureDetail'

/** Receives the pictures. Calls `VideoRenderer.sinkReady` when it has room again. */
export interface FrameSink {
  /** How many more pictures it can take now. */
  readonly room: number
  /** The size of picture it needs for a video of this size. */
  frameSize(video: FrameSize): FrameSize
  show(jpeg: Buffer, stream: string): void
  /** Empty if there is no subtitle. */
  showSubtitle(text: string): void
}

const newFrame = 1n
/** One for the picture being rendered, the others for those being encoded as JPEG. More would only add delay. */
const bufferCount = 3

/**
 * Turns the engine's output into JPEG pictures, as many as its sink can take. The engine delivers each one 40 ms early,
 * which is how long it takes to reach the screen, so picture and sound are in sync.
 */
export class VideoRenderer {
  #mpv = libmpv()
  #core: MpvCore
  #context: Pointer
  #idle = Array.from({ length: bufferCount }, () => new FrameBuffer())
  #lastShown: Promise<void> = Promise.resolve()
  /** Whether the sink is still missing the newest picture. */
  #due = false
  #disposed = false
  #keepsSize = false
  readonly #detail = new PictureDetail()
  /**
   * How many more pictures to hide. While opening a stream, the engine keeps delivering the last picture of the
   * previous one.
   */
  #held = 0
  #stream = ''
  #sink?: FrameSink
  #subtitle = ''
  video: FrameSize = { width: 0, height: 0 }

  constructor(core: MpvCore) {
    this.#core = core
    const created: [Pointer | null] = [null]
    if (this.#mpv.renderCreate(created, core.pointer, softwareRendering()) < 0) {
      throw new Error('libmpv can’t render video')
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

  /** From now on, pictures belong to this stream, and are hidden until `release`. */
  holdFor(stream: string) {
    this.#stream = stream
    this.#held = Number.POSITIVE_INFINITY
  }

  /**
   * Call when the stream has its first picture. Skips `leavingOut` pictures that were on their way before a filter took
   * effect.
   */
  release({ leavingOut = 0 } = {}) {
    if (this.#held !== Number.POSITIVE_INFINITY) return
    this.#held = leavingOut
    if (!leavingOut) this.refresh()
  }

  /** Renders and sends the current picture again, for example because the sink needs another size. */
  refresh() {
    if (this.#disposed) return
    this.#due = true
    this.#core.bell.ring()
  }

  /** Call when the sink is ready for another picture. Sends the newest, unless the sink already has it. */
  sinkReady() {
    if (this.#due) this.refresh()
  }

  /** Renders and sends a picture if one is due and the sink has room. Call this each time `MpvCore.bell` has rung. */
  async update() {
    const fresh = (BigInt(this.#mpv.renderUpdate(this.#context)) & newFrame) !== 0n
    if (!fresh && !this.#due) return
    const isWanted = this.#isWanted()
    const buffer = isWanted && this.#hasRoom() ? this.#idle.pop() : undefined
    if (fresh && isWanted) this.#detail.count(!buffer)
    if (!buffer) {
      // Takes the picture without drawing it, because the engine waits until each one is taken.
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

  /**
   * For pictures shown at their original size, uses a drawing method that is many times faster but would spoil scaled
   * ones.
   */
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

  /** Packs the picture as a JPEG while the next one is being rendered, and sends all pictures in order. */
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

  /** Call before destroying the engine, and never while `update` is running. */
  async dispose() {
    this.#disposed = true
    this.#mpv.renderOnUpdate(this.#context, null, null)
    this.#mpv.renderFree(this.#context)
    await this.#lastShown
    for (const buffer of this.#idle.splice(0)) buffer.dispose()
  }
}

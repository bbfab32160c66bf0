import { systemClock } from '../../core/clock'
import { Latest } from '../../core/latest'
import { toneMapping } from './highRange'
import type { MpvCore, PropertyValue } from './libmpv'
import type { VideoRenderer } from './VideoRenderer'

/** Filters that set a picture upright, by the clockwise rotation it needs. Phone videos are stored sideways. */
const turns: Record<number, string> = {
  90: 'lavfi=[transpose=clock]',
  180: 'lavfi=[hflip,vflip]',
  270: 'lavfi=[transpose=cclock]',
}

const longestWaitMs = 2000
/** Number of pictures in transit between the engine's filters and the renderer. */
const picturesOnTheirWay = 2

interface Filters {
  turn?: string | undefined
  light?: string | undefined
}

/** Prepares a stream's pictures for display: rotation, brightness and interlacing. */
export class StreamPictures {
  readonly #core: MpvCore
  readonly #renderer: VideoRenderer
  #filters: Filters = {}
  #isInterlaced = false
  readonly #streams = new Latest()
  #isWanted = this.#streams.begin()
  #hasBegun = false
  #curve?: string

  constructor(core: MpvCore, renderer: VideoRenderer) {
    this.#core = core
    this.#renderer = renderer
    core.observe('dwidth', 'number')
    core.observe('dheight', 'number')
    core.observe('video-frame-info/interlaced', 'flag')
    core.observe('video-out-params/gamma', 'text')
  }

  /** Resets the filters for a new stream, and hides all pictures until the stream's own arrive. */
  prepareFor(stream: string) {
    this.#isWanted = this.#streams.begin()
    this.#hasBegun = false
    this.#curve = undefined
    this.#renderer.holdFor(stream)
    this.#core.set('deinterlace', 'no').catch(() => {})
    this.#filter({ turn: undefined, light: undefined }).catch(() => {})
  }

  turnBy(degrees: number) {
    return this.#filter({ turn: turns[degrees] })
  }

  /** Call each time the stream starts, or continues after a jump, with or without a picture. */
  async begin() {
    const isWanted = this.#isWanted
    const read = await this.#core.read('video-out-params/gamma')
    if (!isWanted()) return
    this.#hasBegun = true
    // If the first picture arrived after the property was read, `notice` has stored its transfer curve.
    const curve = read ?? this.#curve
    // Radio has no picture, so the last one of the previous channel stays hidden.
    if (curve) this.#show(curve)
    this.#deinterlace()
  }

  notice(property: string, value: PropertyValue) {
    const { video } = this.#renderer
    if (property === 'dwidth' && value) this.#renderer.video = { ...video, width: Number(value) }
    if (property === 'dheight' && value) this.#renderer.video = { ...video, height: Number(value) }
    if (property === 'video-out-params/gamma') {
      this.#curve = value ? String(value) : undefined
      // The curve changes when a channel's first picture arrives after its sound, and when the filter for HDR pictures
      // takes effect.
      if (this.#curve && this.#hasBegun) this.#show(this.#curve)
    }
    if (property === 'video-frame-info/interlaced') {
      this.#isInterlaced = value === true
      this.#deinterlace()
    }
  }

  /**
   * Shows the stream's pictures. HDR pictures stay hidden until their filter has taken effect, but for `longestWaitMs`
   * at most.
   */
  #show(curve: string) {
    const light = toneMapping(curve)
    if (!light) return this.#renderer.release({ leavingOut: this.#filters.light ? picturesOnTheirWay : 0 })
    this.#filter({ light }).catch(() => {})
    // The engine silently drops a filter that it can't use, so the pictures are shown after a while in any case.
    const isWanted = this.#isWanted
    systemClock.after(longestWaitMs, () => isWanted() && this.#renderer.release())
  }

  /**
   * Deinterlaces the stream once it has sent an interlaced picture. Many channels are interlaced, some of them only now
   * and then.
   */
  #deinterlace() {
    if (this.#isInterlaced && this.#hasBegun) this.#core.set('deinterlace', 'yes').catch(() => {})
  }

  async #filter(change: Filters) {
    const inUse = () => Object.values(this.#filters).filter(Boolean).join()
    const before = inUse()
    this.#filters = { ...this.#filters, ...change }
    if (inUse() !== before) await this.#core.set('vf', inUse())
  }
}

import {
  type LoadOptions,
  LoadReplaced,
  type MediaPlayer,
  type MediaPlayerEvents,
  type MediaTrack,
  type TrackKind,
} from './MediaPlayer'

/** Stands in for the media engine: its streams load, stall, freeze and end when a test says so. */
export class FakeMedia implements MediaPlayer {
  events?: MediaPlayerEvents
  /** Calls that load, play, pause, seek, stop or set a property, in order. */
  readonly asked: string[] = []
  readonly loads: ({ address: string } & LoadOptions)[] = []
  /** How the next streams behave: `hangs` never answers, `ends` is over as soon as it has loaded. */
  answer: 'plays' | 'fails' | 'hangs' | 'ends' = 'plays'
  durationMs = 0
  /** How many jumps to ignore, including the one to the start position: some servers only jump at a later attempt. */
  ignoredSeeks = 0
  hasRanges = true
  available: MediaTrack[] = [
    { kind: 'audio', id: '1', title: '', language: '', selected: true, isPicture: false, isForced: false },
  ]
  selected: Partial<Record<TrackKind, string>> = {}
  volume = 100
  rate = 1
  disposed = false
  #hanging?: (error: Error) => void

  async load(address: string, options: LoadOptions) {
    this.cancelLoad()
    this.asked.push(`load ${address}${options.paused ? ' paused' : ''}`)
    this.loads.push({ address, ...options })
    if (this.answer === 'hangs') {
      await new Promise<void>((_resolve, reject) => {
        this.#hanging = reject
      })
    }
    if (this.answer === 'fails') throw new Error(`can't open ${address}`)
    if (this.durationMs) this.events?.duration(this.durationMs)
    this.events?.playing(!options.paused)
    this.#jump(options.startMs ?? 0)
    if (this.answer === 'ends') this.events?.completed()
  }

  cancelLoad(reason: Error = new LoadReplaced()) {
    this.#hanging?.(reason)
    this.#hanging = undefined
  }

  stop() {
    this.cancelLoad()
    this.asked.push('stop')
  }

  async set(property: string, value: string) {
    this.asked.push(`${property}=${value}`)
    if (property === 'sid') this.selected.subtitle = value
    if (property === 'aid') this.selected.audio = value
  }

  play() {
    this.asked.push('play')
    this.events?.playing(true)
  }

  pause() {
    this.asked.push('pause')
    this.events?.playing(false)
  }

  seek(positionMs: number) {
    this.asked.push(`seek ${positionMs}`)
    this.#jump(positionMs)
  }

  setRate(rate: number) {
    this.rate = rate
  }

  setVolume(percent: number) {
    this.volume = percent
  }

  async tracks() {
    return this.available
  }

  async isSegmentList() {
    return false
  }

  async isBareAac() {
    return false
  }

  async canJump() {
    return this.hasRanges
  }

  async selectTrack(kind: TrackKind, id: string) {
    this.selected[kind] = id
  }

  /** Simulates a stream that stops at this position, at its end or before. */
  breakOff(positionMs: number) {
    this.events?.position(positionMs)
    this.events?.completed()
  }

  async dispose() {
    this.cancelLoad()
    this.disposed = true
  }

  #jump(positionMs: number) {
    this.events?.position(this.ignoredSeeks-- > 0 ? 0 : positionMs)
  }
}

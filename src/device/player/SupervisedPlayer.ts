import { RpcTarget } from 'capnweb'
import { maskUrlCredentials } from '../../core/addresses/maskUrlCredentials'
import type { Clock } from '../../core/clock'
import { log } from '../../core/log'
import type {
  PlaybackRecoveryReason,
  PlaybackSession,
  PlaybackStateSnapshot,
} from '../../core/player/playback'
import { snapshotText } from '../../core/player/playbackText'
import { Turns } from '../../core/turns'
import type { PlayerControllerApi } from './api'
import type { PlaybackEngine } from './PlaybackEngine'
import { PlaybackSupervisor } from './PlaybackSupervisor'

/** An engine with its supervisor, controlled by a window's `PlayerController`. */
export class SupervisedPlayer extends RpcTarget implements Omit<PlayerControllerApi, 'id'> {
  readonly #engine: PlaybackEngine
  readonly #supervisor: PlaybackSupervisor
  readonly #operations = new Turns(1)
  readonly #states: Disposable
  readonly #onEnd?: () => void
  #disposing?: Promise<void>

  constructor(options: {
    engine: PlaybackEngine
    isTvDevice: boolean
    onState: (state: PlaybackStateSnapshot) => void
    onEnd?: () => void
    clock?: Clock
  }) {
    super()
    this.#onEnd = options.onEnd
    this.#engine = options.engine
    this.#supervisor = new PlaybackSupervisor(
      options.engine,
      options.isTvDevice ? 12_000 : 10_000,
      options.clock,
    )
    let wasBroken = false
    this.#states = options.engine.subscribe(state => {
      const isBroken = state.health === 'error'
      if (isBroken && !wasBroken) log.info(`PlayerController: ${snapshotText(state)}`)
      wasBroken = isBroken
      options.onState(state)
    })
  }

  open(session: PlaybackSession) {
    const request = this.#engine.overtake()
    return this.#operations.run(() => this.#open(session, request))
  }

  switchLiveChannel(title: string, url: string) {
    const request = this.#engine.overtake()
    return this.#operations.run(() => {
      const { rate, volume, muted } = this.#engine.current
      return this.#open({ type: 'live', url, title, rate, volume, muted }, request)
    })
  }

  reload(reason: PlaybackRecoveryReason = 'manual') {
    this.#supervisor.markManualReload()
    const request = this.#engine.overtake()
    return this.#operations.run(() => this.#engine.reloadEngine(reason, request))
  }

  play() {
    this.#supervisor.enabled = true
    return this.#engine.play()
  }

  pause() {
    this.#supervisor.enabled = false
    return this.#engine.pause()
  }

  hold(isHeld: boolean) {
    return this.#engine.hold(isHeld)
  }

  seek(positionMs: number) {
    this.#supervisor.markSeek()
    return this.#engine.seek(positionMs)
  }

  setRate(rate: number) {
    return this.#engine.setRate(rate)
  }

  setVolume(volume: number) {
    return this.#engine.setVolume(volume)
  }

  setMuted(muted: boolean) {
    return this.#engine.setMuted(muted)
  }

  audioTracks() {
    return this.#engine.tracks.list('audio')
  }

  subtitleTracks() {
    return this.#engine.tracks.list('subtitle')
  }

  selectAudioTrack(id: string) {
    return this.#engine.tracks.select('audio', id)
  }

  selectSubtitleTrack(id: string) {
    return this.#engine.tracks.select('subtitle', id)
  }

  subtitlesOff() {
    return this.#engine.tracks.subtitlesOff()
  }

  dispose() {
    this.#disposing ??= this.#dispose()
    return this.#disposing
  }

  /** Called when the device process releases this player. */
  [Symbol.dispose]() {
    void this.dispose()
  }

  async #open(session: PlaybackSession, request: AbortSignal) {
    const { type, url, startPositionMs = 0 } = session
    log.info(
      `PlayerController: openInternal(type=PlaybackContentType.${type}, url=${maskUrlCredentials(url)})`,
    )
    this.#supervisor.start(session)
    await this.#engine.open(session, request)
    if (type === 'vod' && startPositionMs > 0) this.#supervisor.markSeek()
  }

  async #dispose() {
    this.#supervisor.dispose()
    this.#states[Symbol.dispose]()
    this.#onEnd?.()
    await this.#engine.dispose()
  }
}

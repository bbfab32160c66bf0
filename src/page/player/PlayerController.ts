import { action, makeObservable, observableRef } from 'mobx'
import { newSnapshot, type PlaybackRecoveryReason, type PlaybackSession } from '../../core/player/playback'
import type { PlayerApi, PlayerControllerApi } from '../../device/api'
import { VideoOutput } from './VideoOutput'

/**
 * The page's handle for one player in the player process, which does the actual work. A screen opens streams with it,
 * observes `state`, shows `output` in a `VideoView`, and disposes it on closing.
 */
export class PlayerController {
  state = newSnapshot()
  readonly output: VideoOutput
  readonly #player: PlayerControllerApi
  #disposed = false
  static #closing: Promise<unknown> = Promise.resolve()

  /** Fails if there is no media engine. */
  static async create(players: PlayerApi): Promise<PlayerController> {
    let controller: PlayerController | undefined
    const player = await players.createPlayerController(state => controller?.receive(state))
    controller = new PlayerController(player, await player.id())
    return controller
  }

  private constructor(player: PlayerControllerApi, id: string) {
    this.#player = player
    this.output = new VideoOutput(id)
    makeObservable(this, { state: observableRef, receive: action })
  }

  /** Doesn't fail if the stream can't be opened: `state` then holds the error. */
  async open(session: PlaybackSession) {
    await this.#player.open(session)
  }

  /** Opens another channel with the same rate, volume and mute setting. */
  async switchLiveChannel(title: string, url: string) {
    await this.#player.switchLiveChannel(title, url)
  }

  async reload(reason: PlaybackRecoveryReason = 'manual') {
    await this.#player.reload(reason)
  }

  async play() {
    await this.#player.play()
  }

  async pause() {
    await this.#player.pause()
  }

  /** Keeps all streams paused, even newly opened ones, until `hold(false)`. Used while the window is hidden. */
  async hold(isHeld: boolean) {
    await this.#player.hold(isHeld)
  }

  /** Does nothing for live channels. */
  async seek(positionMs: number) {
    await this.#player.seek(positionMs)
  }

  async setRate(rate: number) {
    await this.#player.setRate(rate)
  }

  /** `volume` ranges from 0 to 1. */
  async setVolume(volume: number) {
    await this.#player.setVolume(volume)
  }

  async setMuted(muted: boolean) {
    await this.#player.setMuted(muted)
  }

  async audioTracks() {
    return await this.#player.audioTracks()
  }

  async subtitleTracks() {
    return await this.#player.subtitleTracks()
  }

  async selectAudioTrack(id: string) {
    await this.#player.selectAudioTrack(id)
  }

  async selectSubtitleTrack(id: string) {
    await this.#player.selectSubtitleTrack(id)
  }

  async subtitlesOff() {
    await this.#player.subtitlesOff()
  }

  /**
   * Resolves when the stream is closed and its provider accepts another one. A repeated call resolves immediately; to
   * wait in that case, use `othersClosed`.
   */
  async dispose() {
    if (this.#disposed) return
    this.#disposed = true
    this.output.dispose()
    const closing = this.#player.dispose()
    PlayerController.#closing = Promise.allSettled([PlayerController.#closing, closing])
    await closing
    this.#player[Symbol.dispose]()
  }

  /** Resolves when all players disposed so far have closed their streams: many accounts allow only one stream. */
  static async othersClosed() {
    await PlayerController.#closing
  }

  receive(state: PlayerController['state']) {
    if (!this.#disposed) this.state = state
  }
}

/** The public members, so that tests can pass a fake player. */
export type ScreenPlayer = Pick<PlayerController, keyof PlayerController>

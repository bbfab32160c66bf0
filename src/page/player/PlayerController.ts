import { action, makeObservable, observableRef } from 'mobx'
import { newSnapshot, type PlaybackRecoveryReason, type PlaybackSession } from '../../core/player/playback'
import type { PlayerApi, PlayerControllerApi } from '../../device/api'
import { VideoOutput } from './VideoOutput'

/**
 * One player as seen by a screen, which opens streams, observes `state`, shows `output` in a `VideoView` and disposes
 * the player when it closes. Everything else happens in the player process.
 */
export class PlayerController {
  state = newSnapshot()
  readonly output: VideoOutput
  readonly #player: PlayerControllerApi
  #disposed = false
  static #closing: Promise<unknown> = Promise.resolve()

  /** Fails when there is no media engine. */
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

  /** Keeps rate, volume and mute. */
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

  /** While held, streams stay paused, even newly opened ones. Used while the window is hidden. */
  async hold(isHeld: boolean) {
    await this.#player.hold(isHeld)
  }

  /** Films and episodes only. */
  async seek(positionMs: number) {
    await this.#player.seek(positionMs)
  }

  async setRate(rate: number) {
    await this.#player.setRate(rate)
  }

  /** 0 to 1. */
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

  /** Resolves when the stream is closed and its server is ready for the next one. */
  async dispose() {
    if (this.#disposed) return
    this.#disposed = true
    this.output.dispose()
    const closing = this.#player.dispose()
    PlayerController.#closing = Promise.allSettled([PlayerController.#closing, closing])
    await closing
    this.#player[Symbol.dispose]()
  }

  /** Resolves when all players disposed so far have closed their streams: many accounts allow only one at a time. */
  static async othersClosed() {
    await PlayerController.#closing
  }

  receive(state: PlayerController['state']) {
    if (!this.#disposed) this.state = state
  }
}

/** The public members, so that tests can pass a fake player. */
export type ScreenPlayer = Pick<PlayerController, keyof PlayerController>

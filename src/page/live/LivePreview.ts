import { makeAutoObservable, observableRef, runInAction } from 'mobx'
import { type StreamItem, streamItemKey } from '../../core/catalog'
import { type Clock, systemClock } from '../../core/clock'
import { Latest } from '../../core/latest'
import type { PlayerController } from '../player/PlayerController'
import type { PreviewPlayer } from './PreviewPlayer'

/** Delay before a tapped channel opens, so that tapping through channels doesn't open each of them. */
const restMs = 200

interface Options {
  /**
   * For the TV. Shows the channel before its stream opens, because users of a remote expect an immediate response. A
   * second OK then opens the player even if the preview has failed, as the key hints say.
   */
  showsAtOnce?: boolean
}

interface Ways {
  /** Returns whether the channel may be shown. Asks for the PIN if necessary. */
  maySee: (channel: StreamItem) => Promise<boolean>
  /** Opens the player, which takes over a running preview. Resolves when the player is closed. */
  watch: (channel: StreamItem, playing?: PlayerController) => Promise<unknown>
}

/** Plays the tapped channel in a preview; a second tap opens it in the player. */
export class LivePreview {
  channel?: StreamItem = undefined
  readonly picture: PreviewPlayer
  readonly #ways: Ways
  readonly #clock: Clock
  readonly #taps = new Latest()
  #tapped?: { channel: StreamItem; timer: Disposable } = undefined
  readonly #showsAtOnce: boolean
  #isWatching = false

  constructor(
    picture: PreviewPlayer,
    ways: Ways,
    clock = systemClock,
    { showsAtOnce = false }: Options = {},
  ) {
    this.#showsAtOnce = showsAtOnce
    this.picture = picture
    this.#ways = ways
    this.#clock = clock
    makeAutoObservable(
      this,
      {
        channel: observableRef,
        picture: false,
      },
      { autoBind: true },
    )
  }

  shows(channel: StreamItem | undefined): boolean {
    return channel !== undefined && isSame(this.channel, channel)
  }

  tap(channel: StreamItem) {
    if (this.#isWatching) return
    const isSecondTap = this.#tapped
      ? isSame(this.#tapped.channel, channel)
      : this.shows(channel) && (this.#showsAtOnce || this.picture.phase !== 'failed')
    this.forgetTap()
    if (isSecondTap) return void this.watch(channel)
    if (this.#showsAtOnce) return void this.start(channel, restMs)
    this.#tapped = { channel, timer: this.#clock.after(restMs, () => void this.start(channel)) }
  }

  /** Opens a channel in the player, by default the previewed one. */
  async watch(channel = this.channel) {
    if (!channel || this.#isWatching) return
    this.#isWatching = true
    try {
      if (!(await this.#ways.maySee(channel))) return
      const playing = this.shows(channel) ? this.picture.handOver() : undefined
      if (!playing) this.stop()
      try {
        await this.#ways.watch(channel, playing)
      } finally {
        this.stop()
        await playing?.dispose()
      }
    } finally {
      this.#isWatching = false
    }
  }

  /**
   * Replaces the channel after a refresh has changed its address. If the old address failed, opens the new one. Unlike
   * `start`, doesn't cancel a tap on another channel.
   */
  renew(today: StreamItem) {
    this.channel = today
    if (this.picture.phase === 'failed') void this.open(today)
  }

  /** Stops the preview when a page covers the screen, unless that page is the player, which takes over the preview. */
  stopBehind() {
    if (!this.#isWatching) this.stop()
  }

  stop() {
    this.forgetTap()
    this.channel = undefined
    this.picture.stop()
  }

  private async start(channel: StreamItem, delayMs = 0) {
    this.forgetTap()
    const isWanted = this.#taps.begin()
    if (!(await this.#ways.maySee(channel)) || !isWanted()) return
    runInAction(() => (this.channel = channel))
    // The screen may have stopped the preview in response, for example because the window was maximised and the new
    // layout doesn't list the channel.
    if (!isWanted()) return
    await this.open(channel, delayMs)
  }

  private open({ name: title, url, providerId }: StreamItem, delayMs = 0) {
    return this.picture.open({ title, url, providerId }, delayMs)
  }

  private forgetTap() {
    this.#taps.end()
    this.#tapped?.timer[Symbol.dispose]()
    this.#tapped = undefined
  }
}

const isSame = (one: StreamItem | undefined, other: StreamItem) =>
  one !== undefined && streamItemKey(one) === streamItemKey(other)

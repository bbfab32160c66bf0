import type { Clock } from '../../../core/clock'
import type { PlaybackStateSnapshot } from '../../../core/player/playback'
import type { ScreenPlayback } from './ScreenPlayback'

/*
 * A second watchdog for streams that are supposedly playing, but whose position doesn't change. The first is the
 * supervisor in the player process. A frozen film is first reloaded by this watchdog, after 8 s; a channel usually by
 * the supervisor. Unlike the supervisor, this watchdog can also create a new player.
 */

const filmStallSeconds = 8
const filmRemedySpacingMs = 12_000
const channelFreezeMs = 12_000
const channelReloadTriesMs = 10_000

export function watchFilm(playback: ScreenPlayback, clock: Clock): Disposable {
  let positionMs = playback.snapshot.positionMs
  let stuckSeconds = 0
  let actedAt = Number.NEGATIVE_INFINITY
  return clock.every(1000, () => {
    const state = playback.snapshot
    if (!state.playing || state.buffering || state.positionMs !== positionMs) {
      positionMs = state.positionMs
      stuckSeconds = 0
      return
    }
    if (++stuckSeconds < filmStallSeconds || clock.now() - actedAt < filmRemedySpacingMs) return
    const needsNewPlayer = state.remedy === 'newPlayer'
    if (!needsNewPlayer && !mayReload(state)) return
    actedAt = clock.now()
    void (needsNewPlayer
      ? playback.recreatePlayerInPlace()
      : playback.player?.reload('freezeDetected').catch(() => {}))
  })
}

function mayReload(state: PlaybackStateSnapshot): boolean {
  const { health, recovering, remedy } = state
  if (recovering) return false
  return health === 'ready' || (health === 'error' && remedy !== 'newPlayer')
}

/** Reloads a frozen channel once, unless the supervisor already has. If it stays frozen, replaces the player. */
export class ChannelWatch {
  #positionMs = 0
  #movedAt: number
  #recoveredAt?: number
  #recoveries = 0
  readonly #playback: ScreenPlayback
  readonly #clock: Clock
  readonly #isSwitching: () => boolean

  constructor(playback: ScreenPlayback, clock: Clock, isSwitching: () => boolean) {
    this.#playback = playback
    this.#clock = clock
    this.#isSwitching = isSwitching
    this.#movedAt = clock.now()
  }

  start(): Disposable {
    this.reset()
    return this.#clock.every(1000, () => this.#tick())
  }

  /** Starts over for another channel or player. */
  reset() {
    this.#positionMs = 0
    this.#movedAt = this.#clock.now()
    this.#recoveredAt = undefined
    this.#recoveries = 0
  }

  notice({ positionMs, recoveries }: PlaybackStateSnapshot) {
    if (positionMs !== this.#positionMs) {
      this.#positionMs = positionMs
      this.#movedAt = this.#clock.now()
    }
    if (recoveries > this.#recoveries) {
      this.#recoveries = recoveries
      this.#recoveredAt = this.#movedAt = this.#clock.now()
    }
  }

  #tick() {
    const { health, playing, buffering, recovering } = this.#playback.snapshot
    if (this.#isSwitching() || health !== 'ready' || !playing || buffering || recovering) return
    const now = this.#clock.now()
    if (now - this.#movedAt < channelFreezeMs) return
    if (this.#recoveredAt === undefined) {
      this.#recoveredAt = this.#movedAt = now
      void this.#playback.player?.reload('freezeDetected').catch(() => {})
    } else if (now - this.#recoveredAt >= channelReloadTriesMs) {
      this.reset()
      void this.#playback.recreatePlayerInPlace()
    }
  }
}

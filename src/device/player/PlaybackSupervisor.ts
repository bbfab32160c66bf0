import { maskUrlCredentials } from '../../core/addresses/maskUrlCredentials'
import { type Clock, systemClock } from '../../core/clock'
import { log } from '../../core/log'
import type { PlaybackSession, PlaybackStateSnapshot } from '../../core/player/playback'
import type { PlaybackEngine } from './PlaybackEngine'

/** How long nothing is checked after what the viewer did. */
const holdMs = { open: 4000, manualReload: 4000, seek: 3000 }
const reloadSpacingMs = 12_000
const vodFreezeMs = 10_000

type Noted = keyof typeof holdMs | 'freezeReload'

/**
 * Watches a stream that says it is playing. When its position stands still for too long, it is opened anew.
 */
export class PlaybackSupervisor {
  readonly #engine: PlaybackEngine
  readonly #liveFreezeMs: number
  readonly #clock: Clock
  #session?: PlaybackSession
  #positionMs = 0
  #movedAt = 0
  /** When each of these last happened; missing: never. */
  #last: Partial<Record<Noted, number>> = {}
  #isReady = false
  #isReloading = false
  #isDisposed = false
  #watching: Disposable[] = []
  /** False while the viewer has paused. */
  enabled = true

  constructor(engine: PlaybackEngine, liveFreezeMs: number, clock: Clock = systemClock) {
    this.#engine = engine
    this.#liveFreezeMs = liveFreezeMs
    this.#clock = clock
  }

  /** At every opening, also of another channel. */
  start(session: PlaybackSession) {
    this.#stop()
    if (this.#isDisposed) return
    this.#session = session
    this.#positionMs = 0
    this.#movedAt = this.#clock.now()
    this.#last = { open: this.#clock.now() }
    this.enabled = true
    this.#isReloading = false
    this.#watching = [
      this.#engine.subscribe(state => this.#notice(state)),
      this.#clock.every(1000, () => void this.#tick(session)),
    ]
  }

  markManualReload() {
    this.#last.manualReload = this.#clock.now()
  }

  markSeek() {
    this.#last.seek = this.#clock.now()
  }

  dispose() {
    this.#isDisposed = true
    this.#stop()
  }

  #stop() {
    this.#session = undefined
    for (const watch of this.#watching.splice(0)) watch[Symbol.dispose]()
  }

  #notice({ health, positionMs }: PlaybackStateSnapshot) {
    if (health === 'disposed') return this.dispose()
    const hasBecomeReady = health === 'ready' && !this.#isReady
    this.#isReady = health === 'ready'
    if (positionMs === this.#positionMs && !hasBecomeReady) return
    this.#positionMs = positionMs
    this.#movedAt = this.#clock.now()
  }

  async #tick(session: PlaybackSession) {
    const { health, playing, buffering, url } = this.#engine.current
    if (health !== 'ready' || !playing || buffering || !this.enabled || this.#isReloading) return
    if (this.#isHeld()) return
    const stuckMs = this.#clock.now() - this.#movedAt
    const freezeMs = session.type === 'live' ? this.#liveFreezeMs : vodFreezeMs
    // A channel that its server has ended will not move again: no need to wait and see.
    if ((stuckMs < freezeMs && !this.#engine.hasLiveEnded) || this.#isWithin('freezeReload', reloadSpacingMs))
      return

    this.#last.freezeReload = this.#clock.now()
    this.#isReloading = true
    const stuckFor = `${Math.floor(stuckMs / 1000)}s`
    log.info(
      `PlaybackSupervisor: Freeze detected (stuckFor=${stuckFor}, type=PlaybackContentType.${session.type}, url=${maskUrlCredentials(url)}). Reloading…`,
    )
    try {
      await this.#engine.reloadEngine('freezeDetected')
      if (this.#session === session) this.#movedAt = this.#clock.now()
    } catch {
      // The engine has told its state; the next tick may try again.
    } finally {
      if (this.#session === session) this.#isReloading = false
    }
  }

  #isHeld() {
    return Object.entries(holdMs).some(([event, ms]) => this.#isWithin(event as Noted, ms))
  }

  #isWithin(event: Noted, ms: number) {
    const at = this.#last[event]
    return at !== undefined && this.#clock.now() - at < ms
  }
}

import { makeAutoObservable, observableRef, runInAction } from 'mobx'
import { type Clock, sleep, systemClock, withTimeout } from '../../core/clock'
import { Latest } from '../../core/latest'
import type { PlayerController } from '../player/PlayerController'

const openLimitMs = 20_000
/** A radio channel never has a first picture. */
const firstPictureLimitMs = 8000

export type PreviewPhase = 'idle' | 'loading' | 'playing' | 'failed'

/** A small picture of what was asked for last. */
export class PreviewPlayer {
  private opening: PreviewPhase = 'idle'
  private openingError = ''
  player?: PlayerController = undefined
  private readonly createPlayer: () => Promise<PlayerController>
  private readonly clock: Clock
  private readonly requests = new Latest()
  /** The streams before this one: many accounts allow only one at a time. */
  private closed: Promise<unknown> = Promise.resolve()

  constructor(createPlayer: () => Promise<PlayerController>, clock = systemClock) {
    this.createPlayer = createPlayer
    this.clock = clock
    makeAutoObservable<this, 'createPlayer' | 'clock' | 'requests' | 'closed'>(this, {
      player: observableRef,
      createPlayer: false,
      clock: false,
      requests: false,
      closed: false,
    })
  }

  get phase(): PreviewPhase {
    const hasBrokenOff = this.opening === 'playing' && this.player?.state.health === 'error'
    return hasBrokenOff ? 'failed' : this.opening
  }

  /** What the engine says of a failure, when it does. */
  get error(): string {
    return this.openingError || (this.player?.state.error?.message ?? '')
  }

  /** With a delay, what was asked for before plays on meanwhile; whatever comes next calls it off. */
  async open({ title, url }: { title: string; url: string }, delayMs = 0) {
    const isWanted = this.requests.begin()
    if (delayMs > 0) await sleep(this.clock, delayMs)
    if (!isWanted()) return
    this.close('loading')
    let player: PlayerController | undefined
    try {
      player = await this.createPlayer()
      if (!isWanted()) return await player.dispose()
      this.use(player)
      await this.closed
      if (!isWanted()) return
      await withTimeout(this.clock, openLimitMs, player.open({ type: 'live', title, url }))
      if (player.state.health !== 'ready') throw new Error('The stream has failed')
      await Promise.race([player.output.waitForFirstFrame, sleep(this.clock, firstPictureLimitMs)])
      if (isWanted()) runInAction(() => (this.opening = 'playing'))
    } catch {
      if (isWanted()) this.close('failed', player?.state.error?.message)
    }
  }

  setPaused(isPaused: boolean) {
    void (isPaused ? this.player?.pause() : this.player?.play())
  }

  /** Resolves when the server is free for another stream. */
  async stop() {
    this.requests.end()
    this.close('idle')
    await this.closed
  }

  private use(player: PlayerController) {
    this.player = player
  }

  private close(opening: PreviewPhase, openingError = '') {
    const { player } = this
    if (player) this.closed = Promise.allSettled([this.closed, player.dispose()])
    Object.assign(this, { opening, openingError, player: undefined })
  }
}

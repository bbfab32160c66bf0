import { makeAutoObservable, observable, runInAction } from 'mobx'
import { type Clock, SingleTimer } from '../../../core/clock'

export type Level = 'brightness' | 'volume'

const indicatorMs = 1500
/** From the darkest to the brightest picture, from silent to loud. */
const wholeDragPx = 200

/** Like those of a device: the next player starts with them. */
const levels = observable.object<Record<Level, number>>({ brightness: 1, volume: 1 })

/** Brightness and volume, changed by dragging up and down. */
export class ScreenLevels {
  readonly shown: Record<Level, boolean> = { brightness: false, volume: false }
  readonly #timers: Record<Level, SingleTimer>
  readonly #onVolume: (volume: number) => void

  constructor(clock: Clock, onVolume: (volume: number) => void) {
    this.#onVolume = onVolume
    this.#timers = { brightness: new SingleTimer(clock), volume: new SingleTimer(clock) }
    makeAutoObservable(this)
  }

  /** 0 to 1. */
  of(level: Level): number {
    return levels[level]
  }

  applyLevelDrag(level: Level, downPx: number) {
    levels[level] = Math.min(1, Math.max(0, levels[level] - downPx / wholeDragPx))
    if (level === 'volume') this.#onVolume(levels.volume)
    this.shown[level] = true
    this.#timers[level].start(indicatorMs, () => runInAction(() => (this.shown[level] = false)))
  }

  stop() {
    for (const timer of Object.values(this.#timers)) timer.stop()
  }
}

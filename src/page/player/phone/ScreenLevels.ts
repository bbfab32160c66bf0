import { makeAutoObservable, observable, runInAction } from 'mobx'
import { type Clock, SingleTimer } from '../../../core/clock'
import { numberPreference, type Preferences } from '../../../core/preferences'

export type Level = 'brightness' | 'volume'

const indicatorMs = 1500
/** From the darkest to the brightest picture, from silent to loud. */
const wholeDragPx = 200
const volumeKey = 'telvane.sound_level.v1'

/** Like those of a device: the next player starts with them. */
const levels = observable.object<Partial<Record<Level, number>>>({}, {}, { deep: false })

/** How loud players and previews are, 0 to 1, also after a restart. A TV has a remote of its own for that. */
export const soundLevel = (preferences: Preferences): number => levels.volume ?? keptLevel(preferences)

/** What was all but silent isn't taken up: nobody would know why. */
function keptLevel(preferences: Preferences): number {
  const kept = Math.min(1, numberPreference(preferences, volumeKey) ?? 1)
  return levelPercent(kept) > 0 ? kept : 1
}

/** As it is shown. */
export const levelPercent = (level: number): number => Math.round(level * 100)

/** Brightness and volume, changed by dragging up and down. */
export class ScreenLevels {
  readonly shown: Record<Level, boolean> = { brightness: false, volume: false }
  readonly #timers: Record<Level, SingleTimer>
  readonly #preferences: Preferences
  readonly #onVolume: (volume: number) => void

  constructor(preferences: Preferences, clock: Clock, onVolume: (volume: number) => void) {
    this.#preferences = preferences
    this.#onVolume = onVolume
    this.#timers = { brightness: new SingleTimer(clock), volume: new SingleTimer(clock) }
    makeAutoObservable(this)
  }

  /** 0 to 1. */
  of(level: Level): number {
    return level === 'volume' ? soundLevel(this.#preferences) : (levels.brightness ?? 1)
  }

  /** Turned down to nothing, which many small steps never meet exactly. */
  get isSilent(): boolean {
    return levelPercent(this.of('volume')) === 0
  }

  applyLevelDrag(level: Level, downPx: number) {
    const value = Math.min(1, Math.max(0, this.of(level) - downPx / wholeDragPx))
    levels[level] = value
    if (level === 'volume') this.#onVolume(value)
    this.shown[level] = true
    this.#timers[level].start(indicatorMs, () => this.endDrag(level))
  }

  /** As loud as it was before it was turned down to nothing. */
  bringSoundBack() {
    levels.volume = undefined
    this.#onVolume(this.of('volume'))
  }

  private endDrag(level: Level) {
    runInAction(() => (this.shown[level] = false))
    // Nobody would know why all is silent after a restart.
    if (level === 'volume' && !this.isSilent) void this.#preferences.set(volumeKey, this.of(level))
  }
}

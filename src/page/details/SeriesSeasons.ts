import { makeAutoObservable, observableRef, reaction, runInAction, when } from 'mobx'
import { parseXtreamSeriesUrl, seriesStreamUrlFor } from '../../core/addresses/seriesAddress'
import {
  findProviderForItem,
  type SeriesEpisode,
  type SeriesInfo,
  type StreamItem,
  streamItemKey,
  type WatchHistory,
} from '../../core/catalog'
import { sleep, systemClock } from '../../core/clock'
import { Latest } from '../../core/latest'
import { log } from '../../core/log'
import type { EpisodePlace } from '../../core/player/episodes'
import { episodeLabel, sortedSeasonLabels } from '../../core/titles/seasons'
import { episodeToGoOnWith } from '../../core/watching/resume'
import { type StartOptions, startPlayback } from '../player/startPlayback'
import type { AppObjects } from '../window/AppObjects'

interface Options {
  /** Asks the server also when its last answer is still good: there may be new episodes. */
  refreshes?: boolean
  /** Asks the server only when the series has been shown so long. */
  restMs?: number
  /** How the question where to go on writes the time. */
  formatPosition?: StartOptions['formatPosition']
}

/** Seasons and episodes of one series on phones and tablets, how far they were watched, and what goes on. */
export class SeriesSeasons {
  /** `noSeasons`: it is of a plain list, which has an item for each episode. `noAnswer`: its server can't tell now. */
  phase: 'loading' | 'loaded' | 'noSeasons' | 'noAnswer' | 'failed' = 'loading'
  info?: SeriesInfo = undefined
  /** The key of the season that is shown. */
  seasonKey?: string = undefined
  /** Newest first. */
  history?: readonly WatchHistory[] = undefined
  /** For who draws the episodes again in another layout. */
  firstInSight = 0
  readonly series: StreamItem
  readonly #app: AppObjects
  readonly #options: Options
  readonly #loads = new Latest()
  readonly #readings = new Latest()

  constructor(app: AppObjects, series: StreamItem, options: Options = {}) {
    this.#app = app
    this.series = series
    this.#options = options
    makeAutoObservable(
      this,
      { series: false, firstInSight: false, info: observableRef, history: observableRef, follow: false },
      { autoBind: true },
    )
  }

  /** Loads everything and keeps the progress up to date until the returned function is called. */
  follow(): () => void {
    const { catalog } = this.#app
    const stop = reaction(() => catalog.recents.watchHistoryRevision, this.readHistory, {
      fireImmediately: true,
    })
    void this.load(this.#options.restMs)
    return () => {
      stop()
      this.#loads.end()
      this.#readings.end()
    }
  }

  get seasonKeys(): readonly string[] {
    return this.info ? sortedSeasonLabels(this.info.seasons) : []
  }

  /** Of the season that is shown. */
  get episodes(): readonly SeriesEpisode[] {
    return (this.seasonKey !== undefined && this.info?.seasons[this.seasonKey]) || []
  }

  get toGoOnWith(): EpisodePlace | undefined {
    return this.info && this.history && episodeToGoOnWith(this.history, this.info.seasons)
  }

  /**
   * "T2 E5" where the series was left. Until its seasons are there the history knows at least "T2", or that there is
   * such a place: "". Undefined without one.
   */
  get whereLeft(): string | undefined {
    const { info, toGoOnWith: place } = this
    const episode = place && info?.seasons[place.seasonKey]?.[place.index]
    if (episode) return episodeLabel(place.seasonKey, episode, place.index)
    if (this.phase === 'noSeasons') return undefined
    const record = this.history?.find(({ isFinished, lastPosition }) => !isFinished && lastPosition > 0)
    return record && (record.seasonNumber < 1 ? '' : `T${record.seasonNumber}`)
  }

  recordOf(episode: SeriesEpisode): WatchHistory | undefined {
    return this.recordsById.get(episode.id.trim())
  }

  selectSeason(seasonKey: string) {
    if (seasonKey !== this.seasonKey) this.firstInSight = 0
    this.seasonKey = seasonKey
  }

  async load(restMs = 0) {
    const isWanted = this.#loads.begin()
    const { catalog, device, seriesInfo } = this.#app
    const key = streamItemKey(this.series)
    const address = seriesStreamUrlFor(this.series, catalog.providers) ?? ''
    const isOfPlainList = findProviderForItem(catalog.providers, this.series)?.isM3u
    if (isOfPlainList || !parseXtreamSeriesUrl(address)) return this.show('noSeasons')
    const known = seriesInfo.getFreshSeriesInfo(key)
    this.show(known ? 'loaded' : 'loading', known)
    if (known && !this.#options.refreshes) return
    try {
      if (restMs) await sleep(systemClock, restMs)
      if (!isWanted()) return
      const info = await (known
        ? device.discovery.fetchXtreamSeriesInfo(address)
        : seriesInfo.fetchSeriesInfoCached(key, address))
      if (known && info) seriesInfo.putSeriesInfo(key, info)
      if (isWanted() && (info || !known)) this.show(info ? 'loaded' : 'noAnswer', info ?? undefined)
    } catch (error) {
      log.warn('[SeriesSeasons] seasons:', error)
      if (isWanted() && !known) this.show('failed')
    }
  }

  get canPlay(): boolean {
    return this.episodes.length > 0 || this.phase === 'noSeasons'
  }

  /** Resolves when the player is closed again. */
  async play(index = 0) {
    const { series, info, seasonKey } = this
    if (this.phase === 'noSeasons') await startPlayback(this.#app, { type: 'movie', film: series })
    if (!info || seasonKey === undefined) return
    const { formatPosition } = this.#options
    const { seasons } = info
    await startPlayback(this.#app, { type: 'episode', series, seasons, seasonKey, index }, { formatPosition })
  }

  /** Plays the episode that was left, as soon as the seasons are there. */
  async goOn() {
    if (this.phase === 'noAnswer' || this.phase === 'failed') void this.load()
    if (this.phase === 'noSeasons') return this.play()
    await when(() => this.phase === 'loaded' && this.history !== undefined)
    const { toGoOnWith: place } = this
    if (!place) return
    this.selectSeason(place.seasonKey)
    await this.play(place.index)
  }

  private get recordsById(): ReadonlyMap<string, WatchHistory> {
    return new Map(this.history?.toReversed().map(record => [record.episodeId.trim(), record]))
  }

  private show(phase: SeriesSeasons['phase'], info?: SeriesInfo) {
    this.phase = phase
    this.info = info
    const { seasonKeys } = this
    if (phase !== 'loading' && !seasonKeys.includes(this.seasonKey ?? '')) this.seasonKey = seasonKeys[0]
  }

  private async readHistory() {
    const { series } = this
    const { catalog, device } = this.#app
    const providerId = findProviderForItem(catalog.providers, series)?.id
    const isWanted = this.#readings.begin()
    // What was known stays when it can't be read.
    const history = await (providerId === undefined
      ? []
      : device.data.findWatchHistoryForStream(streamItemKey(series), providerId).catch(() => this.history))
    if (isWanted()) runInAction(() => (this.history = history ?? []))
  }
}

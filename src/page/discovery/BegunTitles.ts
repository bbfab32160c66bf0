import { computed, makeObservable, observable, observableRef, reaction, runInAction } from 'mobx'
import type { StreamItem, WatchHistory } from '../../core/catalog'
import { Latest } from '../../core/latest'
import { log } from '../../core/log'
import { namesApart } from '../../core/titles/shownTitle'
import { begunTitles, itemOfRecord, type RecentWatch } from '../../core/watching/recentWatches'
import { recordResumeSeconds } from '../../core/watching/resume'
import { itemsWithKeys } from '../data/itemsWithKeys'
import { openTitleDetails } from '../details/openTitleDetails'
import type { AppObjects } from '../window/AppObjects'
import { groupZapList } from './groupZapList'

/** Loads the players separately: they are large, and the home screen shouldn't wait for them. */
const loadPlayers = () => import('../player/startPlayback')

/** What the user has started watching in any list, latest first. Home screens offer to resume it. */
export class BegunTitles {
  titles: readonly RecentWatch[] = []
  /** True after the first load, even if it failed. */
  isLoaded = false
  readonly #app: AppObjects
  readonly #home: { isTv: boolean; most: number }
  readonly #loads = new Latest()

  constructor(app: AppObjects, home: { isTv: boolean; most: number }) {
    this.#app = app
    this.#home = home
    makeObservable(this, { titles: observableRef, isLoaded: observable, nameOf: computed })
  }

  /** Names a title. Copies of a film have the same poster, so their names include the quality or language. */
  get nameOf(): (record: WatchHistory) => string {
    const records = this.titles.map(({ record }) => record)
    return namesApart(records, { withVersions: true })
  }

  /**
   * Loads the titles now and after each change of the history or the lists, until the returned function is called. The
   * lists matter because importing one again may change the keys in its history.
   */
  follow(): () => void {
    const { catalog } = this.#app
    return reaction(
      () => `${catalog.edition} ${catalog.recents.watchHistoryRevision}`,
      () => void this.load(),
      { fireImmediately: true },
    )
  }

  async load() {
    const isWanted = this.#loads.begin()
    const records = await this.#app.device.data.getRecentWatchHistory().catch(error => {
      log.warn('[Home] history:', error)
    })
    if (!isWanted()) return
    runInAction(() => {
      this.isLoaded = true
      if (records) this.titles = begunTitles(records, this.#home.most)
    })
    // Loaded early, so that the first selected card plays immediately.
    if (this.titles.length > 0) await loadPlayers().catch(() => {})
  }

  /**
   * Resumes a channel, film or series. Returns false if the item is no longer in its list and its record has no
   * address.
   */
  async goOn(watch: RecentWatch): Promise<boolean> {
    const item = await this.#itemOf(watch)
    if (!item) return false
    const { startPlayback } = await loadPlayers()
    const { record } = watch
    const { isTv } = this.#home
    const resumeSeconds = recordResumeSeconds(record, { isTv })
    if (record.type === 'live') {
      const zapList = groupZapList(this.#app, item)
      const options = { entersHistory: !isTv, returnsToOpener: true }
      await startPlayback(this.#app, { type: 'live', channel: item, zapList }, options)
    } else if (record.type === 'movie') {
      const options = { from: resumeSeconds ?? 'start', entersHistory: false, returnsToOpener: true } as const
      await startPlayback(this.#app, { type: 'movie', film: item }, options)
    } else if (record.type === 'series') {
      await openTitleDetails(item, { goOn: true })
    }
    return true
  }

  /** Deletes the title's history; for a series, that of all its episodes. If this fails, the title reappears. */
  async remove({ key, record: { streamId, providerId } }: RecentWatch) {
    runInAction(() => (this.titles = this.titles.filter(title => title.key !== key)))
    await this.#app.device.data.deleteWatchHistoryForStream(streamId, providerId).catch(error => {
      log.warn('[Home] history:', error)
    })
    await this.load()
  }

  /**
   * Returns the item from its list if it is still there, because history records have no group, and old ones no adult
   * flag. Otherwise builds the item from the record, or returns undefined if the record has no address.
   */
  async #itemOf(watch: RecentWatch): Promise<StreamItem | undefined> {
    const { key, record } = watch
    const [stored] = await itemsWithKeys(this.#app.device.data, record.providerId, [key])
    return stored ?? (key.includes('://') ? itemOfRecord(watch) : undefined)
  }
}

import { makeAutoObservable, observableRef, reaction, runInAction } from 'mobx'
import { findProviderForItem, type StreamItem, streamItemKey, type WatchHistory } from '../../core/catalog'
import { Latest } from '../../core/latest'
import { log } from '../../core/log'
import { wantedLanguagesFirst } from '../../core/titles/languages'
import { isOver, nextEpisodes } from '../../core/watching/recentWatches'
import { filmResumeSeconds } from '../../core/watching/resume'
import type { AppObjects } from '../window/AppObjects'

type App = Pick<AppObjects, 'catalog' | 'device'>

/** A copy of a film that was left sooner was only tried, for example because it stalled. */
const triedSeconds = 60

/** The user's own copies of a title, and which of them its page plays unless the viewer selects another. */
export class TitleCopies {
  /** The copies as the search returned them: the closest match first, then the best quality. */
  found: readonly StreamItem[] = []
  private history: readonly WatchHistory[] = []
  /** The history when the page was opened. */
  private firstHistory?: readonly WatchHistory[] = undefined
  readonly #app: App
  readonly #chosen: () => StreamItem | undefined
  readonly #readings = new Latest()

  /** `chosen` returns the copy that the viewer has selected in the user's lists, if any. */
  constructor(app: App, chosen: () => StreamItem | undefined = () => undefined) {
    this.#app = app
    this.#chosen = chosen
    makeAutoObservable<this, 'history' | 'firstHistory'>(this, {
      found: observableRef,
      history: observableRef,
      firstHistory: observableRef,
      follow: false,
    })
  }

  /** Keeps `best` up to date with the watch history until the returned function is called. */
  follow(): () => void {
    const { catalog } = this.#app
    // The edition matters because importing a list again may change the keys in its history.
    const stop = reaction(
      () => `${catalog.edition} ${catalog.recents.watchHistoryRevision}`,
      () => void this.readHistory(),
      { fireImmediately: true },
    )
    return () => {
      stop()
      this.#readings.end()
    }
  }

  /**
   * The copy that the viewer is watching or, if there is none, the best in the viewer's language. A copy watched since
   * the page was opened counts even if it is in another language than the one chosen in a list.
   */
  get best(): StreamItem | undefined {
    const { history, firstHistory } = this
    const openedAt = firstHistory?.[0]?.updatedAt ?? 0
    const watchedHere = this.begunIn(history.filter(({ updatedAt }) => updatedAt > openedAt))
    return watchedHere ?? this.sortedAfter(history)[0]
  }

  /**
   * All copies, starting with the best one. Doesn't change when the viewer returns from another copy, which would
   * otherwise move away under the focus.
   */
  get sorted(): readonly StreamItem[] {
    return this.sortedAfter(this.firstHistory ?? [])
  }

  resumeSecondsOf(film: StreamItem): number | undefined {
    return filmResumeSeconds(this.history.filter(record => this.isOf(record, film)))
  }

  /**
   * The copy being watched, then the others by language and quality. If the viewer has chosen a copy in a list, those in
   * other languages stay behind it, even the one being watched.
   */
  private sortedAfter(history: readonly WatchHistory[]): readonly StreamItem[] {
    const { found } = this
    if (found.length < 2) return found
    const begun = this.begunIn(history)
    const copies = begun ? [begun, ...found.filter(copy => copy !== begun)] : found
    const like = [this.#chosen(), begun].filter(copy => copy !== undefined)
    return wantedLanguagesFirst(copies, this.#app.catalog.languages, like)
  }

  /** The copy that was watched last, unless the viewer has finished it. In M3U lists, the next episode follows it. */
  private begunIn(history: readonly WatchHistory[]): StreamItem | undefined {
    const byKey = new Map(this.found.map(copy => [streamItemKey(copy), copy]))
    const next = nextEpisodes(history)
    for (const record of history) {
      const copy = byKey.get(record.streamId)
      if (!copy || !this.isOf(record, copy)) continue
      const leastSeconds = record.type === 'movie' ? triedSeconds : 1
      if (record.lastPosition >= leastSeconds || next.has(record)) return isOver(record) ? undefined : copy
    }
    return undefined
  }

  private isOf({ streamId, providerId }: WatchHistory, copy: StreamItem): boolean {
    const { providers } = this.#app.catalog
    return streamId === streamItemKey(copy) && providerId === findProviderForItem(providers, copy)?.id
  }

  private async readHistory() {
    const isWanted = this.#readings.begin()
    try {
      const history = await this.#app.device.data.getRecentWatchHistory()
      if (!isWanted()) return
      runInAction(() => {
        this.history = history
        this.firstHistory ??= history
      })
    } catch (error) {
      // Keeps the previous history.
      log.warn('[TitleCopies] history:', error)
    }
  }
}

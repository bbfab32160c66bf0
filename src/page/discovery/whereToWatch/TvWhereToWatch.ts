import { makeAutoObservable, observableRef, runInAction } from 'mobx'
import { contentKindOf, type StreamItem } from '../../../core/catalog'
import { type Clock, SingleTimer, systemClock } from '../../../core/clock'
import { interleaveFound } from '../../../core/discovery/mixTitles'
import { kindOfTmdbItem, type TmdbItem, titleOfTmdbItem } from '../../../core/discovery/tmdbItem'
import { type TitleToWatch, titleToWatch, type WatchProviders } from '../../../core/discovery/watchProviders'
import { Latest } from '../../../core/latest'
import { log } from '../../../core/log'
import type { DiscoveryApi } from '../../../device/api'
import type { Favorites } from '../../data/Favorites'
import type { TitleLookups } from '../../data/TitleLookups'
import { type KeyActions, type KeyPress, onKeys, onText } from '../../ui/focus'
import { SpokenPhrase } from '../../ui/voice/SpokenPhrase'
import { OwnCopies } from './OwnCopies'

export type WhereToWatchPhase = 'idle' | 'searching' | 'split' | 'empty' | 'failed'
export type WhereToWatchZone = 'header' | 'retry' | 'results' | 'providers' | 'copies'

/** How long the cursor must rest on a title before it is looked up, so that titles passed on the way aren't. */
const restMs = 450

interface Surroundings {
  discovery: Pick<DiscoveryApi, 'searchTmdbTitles' | 'fetchWatchProviders'>
  titles: Pick<TitleLookups, 'matchTitle'>
  favorites: Pick<Favorites, 'groupsOf'>
  /** Opens the keyboard, filled with the text typed so far. Returns undefined if the user cancels. */
  askForText: (typed?: string) => Promise<string | undefined>
  openProvider: (title: TitleToWatch, offers: WatchProviders, index: number) => void
  openCopy: (item: StreamItem) => void
  onVoiceMissing: () => void
  spoken?: SpokenPhrase
  clock?: Clock
}

/**
 * The state of the TV page that finds out where a title can be watched. The page is a single focus target and draws its
 * own cursor, so this class handles every key.
 */
export class TvWhereToWatch {
  phase: WhereToWatchPhase = 'idle'
  query = ''
  results: readonly TmdbItem[] = []
  /** The result whose services and copies are shown. */
  selected: TmdbItem | undefined = undefined
  /** The streaming services that have the selected title; undefined while loading. */
  offers: WatchProviders | undefined = undefined
  /** True if the services couldn't be loaded. Selecting the title again retries. */
  haveOffersFailed = false
  copies: OwnCopies | undefined = undefined
  zone: WhereToWatchZone = 'header'
  /** The cursor's index in each zone; in the header, 0 is the microphone and 1 the keyboard. */
  readonly cursor: Record<WhereToWatchZone, number> = {
    header: 0,
    retry: 0,
    results: 0,
    providers: 0,
    copies: 0,
  }
  readonly spoken: SpokenPhrase
  readonly #surroundings: Surroundings
  readonly #rest: SingleTimer
  readonly #searches = new Latest()
  readonly #lookups = new Latest()

  constructor(surroundings: Surroundings) {
    this.#surroundings = surroundings
    this.spoken = surroundings.spoken ?? new SpokenPhrase()
    this.#rest = new SingleTimer(surroundings.clock ?? systemClock)
    makeAutoObservable(
      this,
      {
        results: observableRef,
        selected: observableRef,
        offers: observableRef,
        copies: observableRef,
        spoken: false,
      },
      { autoBind: true },
    )
  }

  /** Called when the page closes. Drops pending responses and turns off the microphone. */
  close() {
    this.#rest.stop()
    this.#searches.end()
    this.#lookups.end()
    this.spoken.cancel()
  }

  /**
   * The sections beside the results, from top to bottom. Copies in a favourite group come first, being the best offer.
   */
  get sections(): readonly ('providers' | 'copies')[] {
    if (this.copies?.count === 0) return ['providers']
    return this.copies?.areInFavoriteGroups ? ['copies', 'providers'] : ['providers', 'copies']
  }

  get titleToWatch(): TitleToWatch | undefined {
    const { selected } = this
    return selected && titleToWatch(selected)
  }

  async askByVoice() {
    this.moveTo('header', 0)
    const words = await this.spoken.hear()
    if (words === undefined) this.#surroundings.onVoiceMissing()
    else await this.search(words)
  }

  async askByKeyboard(typed?: string) {
    this.spoken.cancel()
    this.moveTo('header', 1)
    const text = await this.#surroundings.askForText(typed)
    if (text) await this.search(text)
  }

  async search(text: string) {
    const query = text.trim()
    if (!query) return
    const isWanted = this.#searches.begin()
    this.forgetResults()
    this.moveTo('header')
    this.query = query
    this.phase = 'searching'
    const found = await this.#surroundings.discovery.searchTmdbTitles(query).catch(() => undefined)
    if (!isWanted()) return
    runInAction(() => {
      if (!found) {
        this.phase = 'failed'
        this.moveTo('retry')
        return
      }
      this.results = interleaveFound(found)
      this.phase = this.results.length > 0 ? 'split' : 'empty'
      if (!this.results[0]) return
      this.moveTo('results', 0)
      this.select(this.results[0])
    })
  }

  retry() {
    return this.search(this.query)
  }

  startAnew() {
    this.#searches.end()
    this.forgetResults()
    this.query = ''
    this.phase = 'idle'
    this.moveTo('header')
  }

  tapResult(index: number) {
    this.cursor.results = index
    this.enterSelected()
  }

  tapProvider(index: number) {
    this.moveTo('providers', index)
    const { titleToWatch, offers } = this
    if (titleToWatch && offers?.providers[index]) this.#surroundings.openProvider(titleToWatch, offers, index)
  }

  tapRow(index: number) {
    this.moveTo('copies', index)
    const row = this.copies?.rows[index]
    if (row?.item) this.#surroundings.openCopy(row.item)
    else if (row) this.copies!.toggle(row.group)
  }

  /**
   * Each press acts once, even if the key is held. At the end of a row, an arrow does nothing but is still consumed.
   */
  onKey(press: KeyPress): boolean {
    if (onText(text => void this.askByKeyboard(text))(press)) return true
    if (this.spoken.phase !== 'idle') {
      onKeys({ ok: () => this.spoken.finish(), back: () => this.spoken.cancel() })(press)
      // Returns false for Escape, so that it is passed in again as Back, which cancels the voice input.
      return press.key !== 'escape'
    }
    return onKeys(this.keysIn(this.zone))(press)
  }

  private keysIn(zone: WhereToWatchZone): KeyActions {
    const { cursor } = this
    const step = (by: 1 | -1) => () => this.moveTo(zone, cursor[zone] + by)
    const toResults = () => this.moveTo('results')
    switch (zone) {
      case 'header':
        return {
          left: () => this.moveTo('header', 0),
          right: () => this.moveTo('header', 1),
          up: () => {},
          down: () => {
            if (this.phase === 'split') this.moveTo('results')
            else if (this.phase === 'failed') this.moveTo('retry')
          },
          ok: () => void (cursor.header === 0 ? this.askByVoice() : this.askByKeyboard()),
        }
      case 'retry':
        return { up: () => this.moveTo('header'), ok: () => void this.retry() }
      case 'results':
        return {
          up: () => (cursor.results === 0 ? this.moveTo('header') : this.stepResults(-1)),
          down: () => this.stepResults(1),
          right: this.enterSelected,
          ok: this.enterSelected,
        }
      case 'providers':
        return {
          left: cursor.providers === 0 ? toResults : step(-1),
          right: step(1),
          up: () => this.leaveSection(-1),
          down: () => this.leaveSection(1),
          ok: () => this.tapProvider(cursor.providers),
          back: toResults,
        }
      case 'copies':
        return {
          left: toResults,
          up: () => (cursor.copies === 0 ? this.leaveSection(-1) : this.moveTo('copies', cursor.copies - 1)),
          down: () =>
            cursor.copies === this.countIn('copies') - 1
              ? this.leaveSection(1)
              : this.moveTo('copies', cursor.copies + 1),
          ok: () => this.tapRow(cursor.copies),
          back: toResults,
        }
    }
  }

  private countIn(zone: WhereToWatchZone): number {
    if (zone === 'header') return 2
    if (zone === 'retry') return 1
    if (zone === 'results') return this.results.length
    return zone === 'providers' ? (this.offers?.providers.length ?? 0) : (this.copies?.rows.length ?? 0)
  }

  private moveTo(zone: WhereToWatchZone, index = this.cursor[zone]) {
    this.zone = zone
    this.cursor[zone] = Math.max(0, Math.min(index, this.countIn(zone) - 1))
  }

  private stepResults(by: 1 | -1) {
    this.moveTo('results', this.cursor.results + by)
    this.#rest.start(restMs, this.selectFocused)
  }

  private selectFocused() {
    const result = this.results[this.cursor.results]
    if (result) this.select(result)
  }

  /**
   * Shows the title under the cursor, and moves from the results to that title's services or copies: to whichever comes
   * first and isn't empty, or to the services if both are empty. If the services couldn't be loaded, tries again.
   */
  private enterSelected() {
    if (this.haveOffersFailed) this.selected = undefined
    this.selectFocused()
    const [first = 'providers'] = this.sections.filter(section => this.countIn(section) > 0)
    this.moveTo(first, 0)
  }

  /** Moves to the section above or below, if there is one that isn't empty. Otherwise, Up moves to the header. */
  private leaveSection(by: 1 | -1) {
    const { sections, zone } = this
    const next = sections[sections.indexOf(zone as 'providers' | 'copies') + by]
    if (next && this.countIn(next) > 0)
      this.moveTo(next, next === 'copies' && by < 0 ? Number.POSITIVE_INFINITY : 0)
    else if (by < 0) this.moveTo('header')
  }

  private select(result: TmdbItem) {
    this.#rest.stop()
    if (result === this.selected) return
    this.selected = result
    this.haveOffersFailed = false
    this.offers = undefined
    this.copies = undefined
    this.cursor.providers = 0
    this.cursor.copies = 0
    const isWanted = this.#lookups.begin()
    void this.loadOffers(isWanted)
    void this.loadCopies(result, isWanted)
  }

  private async loadOffers(isWanted: () => boolean) {
    const { kind, tmdbId } = this.titleToWatch!
    const offers = await this.#surroundings.discovery
      .fetchWatchProviders(kind, tmdbId, 'ES')
      .catch(() => undefined)
    if (!isWanted()) return
    runInAction(() => {
      this.haveOffersFailed = !offers
      this.offers = offers ?? { providers: [] }
      this.leadWaitingOn()
    })
  }

  private async loadCopies(selected: TmdbItem, isWanted: () => boolean) {
    const { titles, favorites } = this.#surroundings
    const kind = kindOfTmdbItem(selected)
    const items = await titles.matchTitle(kind, titleOfTmdbItem(selected)).catch(error => {
      log.warn('[WhereToWatch]', error)
      return []
    })
    if (!isWanted()) return
    runInAction(() => {
      this.copies = new OwnCopies(items, favorites.groupsOf(contentKindOf(kind)))
      this.leadWaitingOn()
    })
  }

  /**
   * If the cursor is on the services but there are none, moves it to the user's copies. While the services are still
   * loading, only does so if the copies are above them.
   */
  private leadWaitingOn() {
    const { copies, offers } = this
    if (this.zone !== 'providers' || this.countIn('providers') > 0 || !copies?.count) return
    if (copies.areInFavoriteGroups || offers) this.moveTo('copies', 0)
  }

  private forgetResults() {
    this.#rest.stop()
    this.#lookups.end()
    this.results = []
    this.selected = undefined
    this.offers = undefined
    this.copies = undefined
  }
}

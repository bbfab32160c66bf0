import { compareStructural, computed, makeObservable, observable, reaction, runInAction } from 'mobx'
import {
  additionalInfo,
  contentKindOf,
  type StreamItem,
  streamItemKey,
  type TitleKind,
} from '../../core/catalog'
import { systemClock, withTimeout } from '../../core/clock'
import { type Genre, genres } from '../../core/discovery/genres'
import { mediaTypeOf, type TmdbItem } from '../../core/discovery/tmdbItem'
import { filterGroupNamesByPrefix, type GroupPatterns } from '../../core/groups/prefixFilter'
import { groupsCalled } from '../../core/search/groupsCalled'
import { isAdultItem } from '../../core/titles/adult'
import { titleOfItem } from '../../core/titles/copies'
import { overviewFromExtras } from '../../core/titles/extras'
import { ratingText } from '../../core/titles/ratingText'
import { namesApart } from '../../core/titles/shownTitle'
import { wordsOf } from '../../core/titles/words'
import { groupPatternsOf } from '../../core/userPreferences'
import type { DiscoveryApi, TmdbListName } from '../../device/api'
import type { AppObjects } from '../window/AppObjects'
import type { RowAnswer, RowSource } from './HomeRow'

interface App {
  catalog: Pick<
    AppObjects['catalog'],
    'activeProviderId' | 'edition' | 'isSyncing' | 'preferences' | 'favorites' | 'titles'
  >
  device: {
    data: Pick<AppObjects['device']['data'], 'findLatestAdditions' | 'getDistinctCategories'>
    discovery: Pick<DiscoveryApi, 'hasMetadataKey' | 'fetchTmdbList' | 'discoverByGenrePage'>
  }
}

/** A title on a home or genre screen: from the metadata service, or from the user's own list. */
export interface HomeTitle extends TmdbItem {
  own?: StreamItem
}

/** Identifies a title, even after its list has been imported again. */
export const keyOfTitle = ({ own, media_type, id }: HomeTitle): string =>
  own ? streamItemKey(own) : `${media_type}${id}`

export interface GenreQuery {
  genre: Genre
  kind: TitleKind
  region: string
}

export interface GenrePage extends RowAnswer<HomeTitle> {
  totalPages: number
}

/** `RowSource.owner` of rows from the metadata service. */
export const metadataService = 'metadata'

interface OwnTitles {
  edition: string | undefined
  answer: Promise<RowAnswer<HomeTitle>>
}

const longestLookUpMs = 500
const titleKinds = ['movie', 'series'] as const
const mostOfAKind = 24
const mostOfAGenre = 60

/**
 * Provides the titles for home and genre screens: from the metadata service or, without a key for it, the latest
 * additions to the user's own list.
 */
export class HomeLists {
  /** Whether there is a key for the metadata service; undefined until known. */
  hasKey?: boolean = undefined
  /**
   * Incremented when a slow search for copies in favourite groups ends after the titles have already been returned.
   * Request the titles again then.
   */
  lateLookUps = 0
  readonly #app: App
  readonly #own: { [kind in TitleKind]?: OwnTitles | undefined } = {}

  constructor(app: App) {
    this.#app = app
    makeObservable(this, { hasKey: observable, lateLookUps: observable, ownList: computed })
    void app.device.discovery
      .hasMetadataKey()
      .catch(() => true)
      .then(hasKey => runInAction(() => (this.hasKey = hasKey)))
  }

  /** Where the titles come from; undefined until known. */
  get source(): RowSource | undefined {
    if (this.hasKey === undefined) return undefined
    return this.hasKey ? { owner: metadataService, edition: metadataService } : this.ownList
  }

  /**
   * The active list as a source of titles. Its `edition` also changes with the group filters and favourite groups,
   * which determine the titles shown. Undefined until it is known which list is active.
   */
  get ownList(): RowSource | undefined {
    const { activeProviderId, edition, isSyncing } = this.#app.catalog
    if (edition === undefined && isSyncing) return undefined
    const groups = titleKinds.map(kind => [this.filterOf(kind), this.favoriteGroupsOf(kind)])
    return { owner: `${activeProviderId}`, edition: JSON.stringify([edition, groups]) }
  }

  /** Calls `onChange` when the titles may have changed. */
  follow(onChange: () => void): () => void {
    const seen = () => [this.source?.edition, this.ownList?.edition, this.lateLookUps]
    return reaction(seen, onChange, { equals: compareStructural })
  }

  /**
   * A list from the metadata service or, without a key, the latest films or series of the user's list. Undefined if the
   * service returned nothing.
   */
  fetchTmdbList = async (name: TmdbListName): Promise<RowAnswer<HomeTitle> | undefined> => {
    if (!this.hasKey) return this.#ownTitles(/movie/i.test(name) ? 'movie' : 'series')
    const items = await this.#app.device.discovery.fetchTmdbList(name).catch(() => [])
    return items.length > 0 ? { items } : undefined
  }

  /**
   * One page of a genre's popular titles. Without a key for the metadata service: the latest additions to the groups of
   * the user's list that are named like the genre.
   */
  discoverGenre = async ({ genre, kind, region }: GenreQuery, page: number): Promise<GenrePage> => {
    if (!this.hasKey) return { ...(await this.#latest(kind, mostOfAGenre, genre.groups)), totalPages: 1 }
    const genreId = kind === 'movie' ? genre.movieId : genre.seriesId
    return this.#app.device.discovery.discoverByGenrePage(kind, genreId, { region, page })
  }

  /** Genres for which the user's list has groups. */
  ownGenres = async (): Promise<readonly Genre[]> => {
    const { activeProviderId } = this.#app.catalog
    if (activeProviderId === undefined) return []
    const namesOf = async (kind: TitleKind) => {
      const names = await this.#app.device.data.getDistinctCategories(activeProviderId, kind)
      return filterGroupNamesByPrefix(names, this.filterOf(kind))
    }
    const names = await Promise.all(titleKinds.map(namesOf))
    const groups = names.flat().map((name, id) => ({ id, words: wordsOf(name) }))
    return genres.filter(genre => genre.groups.some(name => groupsCalled(groups, name).length > 0))
  }

  /** Which groups of the active list the user wants to see. */
  filterOf(kind: TitleKind): GroupPatterns {
    const { preferences, activeProviderId } = this.#app.catalog
    return groupPatternsOf(preferences, contentKindOf(kind), activeProviderId)
  }

  favoriteGroupsOf(kind: TitleKind): readonly string[] {
    return filterGroupNamesByPrefix(
      this.#app.catalog.favorites.groupsOf(contentKindOf(kind)),
      this.filterOf(kind),
    )
  }

  /** The latest films or series of the user's list. Cached, because several rows show them. */
  #ownTitles(kind: TitleKind): Promise<RowAnswer<HomeTitle>> {
    const edition = this.ownList?.edition
    const known = this.#own[kind]
    if (known && known.edition === edition) return known.answer
    const answer = this.#latest(kind, mostOfAKind)
    const own = { edition, answer }
    this.#own[kind] = own
    const forget = () => {
      if (this.#own[kind] === own) this.#own[kind] = undefined
    }
    answer.then(({ isPart }) => isPart && forget(), forget)
    return answer
  }

  async #latest(kind: TitleKind, limit: number, called?: readonly string[]): Promise<RowAnswer<HomeTitle>> {
    const { activeProviderId: providerId } = this.#app.catalog
    if (providerId === undefined) return { items: [] }
    const request = { providerId, type: kind, limit, filter: this.filterOf(kind), called }
    const found = await this.#app.device.data.findLatestAdditions(request)
    const items = found.filter(item => !isAdultItem(item))
    // Right after an import, lookups are slow. The titles are then returned without waiting for their copies in
    // favourite groups.
    const lookUp = Promise.all(items.map(item => this.#favoriteCopy(kind, item)))
    const copies = await withTimeout(systemClock, longestLookUpMs, lookUp).catch(() => undefined)
    if (!copies) lookUp.then(() => runInAction(() => this.lateLookUps++)).catch(() => {})
    const titles = new Map((copies ?? items).map(item => [streamItemKey(item), item]))
    return { items: ownTitles(kind, [...titles.values()]), isPart: !copies }
  }

  /** Returns the title's copy in a favourite group, because that is in the right language, or else the item itself. */
  async #favoriteCopy(kind: TitleKind, item: StreamItem): Promise<StreamItem> {
    const groups = this.favoriteGroupsOf(kind)
    if (groups.length === 0 || groups.includes(item.categoryName.trim())) return item
    return (await this.#app.catalog.titles.findTitle(kind, titleOfItem(item), groups)) ?? item
  }
}

export function ownTitles(kind: TitleKind, items: readonly StreamItem[]): HomeTitle[] {
  const nameOf = namesApart(items)
  return items.map(item => ownTitle(kind, item, nameOf(item)))
}

function ownTitle(kind: TitleKind, item: StreamItem, title: string): HomeTitle {
  const extras = additionalInfo(item)
  const date =
    [extras?.release_date, extras?.first_air_date].find(text => /^(19|20)\d\d/.test(text ?? '')) ?? ''
  return {
    id: String(item.id),
    media_type: mediaTypeOf(kind),
    title,
    original_title: '',
    poster_path: item.logo ?? '',
    backdrop_path: '',
    release_date: date,
    first_air_date: date,
    vote_average: ratingText(extras?.xtream_rating) ?? '',
    overview: overviewFromExtras(extras) ?? '',
    own: item,
  }
}

import { makeAutoObservable, observableRef, reaction, runInAction } from 'mobx'
import { findProviderForItem, type StreamItem, streamItemKey, type TitleKind } from '../../core/catalog'
import { titleOfTmdbItem } from '../../core/discovery/tmdbItem'
import { Latest } from '../../core/latest'
import { log } from '../../core/log'
import { titleOfItem } from '../../core/titles/copies'
import { ratingText } from '../../core/titles/ratingText'
import type { KnownTitle } from '../../core/titles/sameTitle'
import { versionTitle } from '../../core/titles/shownTitle'
import { replaceSnackBar } from '../ui/routes'
import type { AppObjects } from '../window/AppObjects'
import { openTitleDetails } from './openTitleDetails'
import { showNotInCatalogSheet } from './showNotInCatalogSheet'
import type { TitleMetadata } from './TitleMetadata'

export interface RelatedTitle {
  key: string
  title: string
  picture: string | null
  /** The rating, such as "7.3" or "7"; undefined if unknown. */
  vote?: string
  known: KnownTitle
  /** The user's own copy: null if there is none, undefined until that is known. */
  item: StreamItem | null | undefined
}

const most = 24

/**
 * Suggestions on the page of a film or series from the user's lists. They come from the metadata service or, if it has
 * none, from the same group of the list.
 */
export class RelatedTitles {
  private group: readonly StreamItem[] = []
  private owned: ReadonlyMap<string, StreamItem | null | undefined> = new Map()
  readonly #app: AppObjects
  readonly #item: StreamItem
  readonly #metadata: TitleMetadata
  readonly #lookups = new Latest()
  readonly #groups = new Latest()

  constructor(app: AppObjects, item: StreamItem, metadata: TitleMetadata) {
    this.#app = app
    this.#item = item
    this.#metadata = metadata
    makeAutoObservable<this, 'group' | 'owned'>(
      this,
      { group: observableRef, owned: observableRef, follow: false },
      { autoBind: true },
    )
  }

  /** Loads the suggestions and keeps them up to date with the user's lists until the returned function is called. */
  follow(): () => void {
    const { catalog } = this.#app
    const stops = [
      reaction(() => catalog.edition, this.loadGroup, { fireImmediately: true }),
      reaction(() => [catalog.edition, this.#metadata.related], this.lookUp, { fireImmediately: true }),
      () => this.#lookups.end(),
      () => this.#groups.end(),
    ]
    return () => {
      for (const stop of stops) stop()
    }
  }

  get areOfGroup(): boolean {
    return this.#metadata.related.length === 0
  }

  get titles(): readonly RelatedTitle[] {
    if (this.areOfGroup) {
      return this.group.map(item => ({
        key: streamItemKey(item),
        title: versionTitle(item),
        picture: item.logo,
        known: titleOfItem(item),
        item,
      }))
    }
    return this.#metadata.related.map(related => ({
      key: related.id,
      title: related.title.trim(),
      picture: related.poster_path,
      vote: ratingText(related.vote_average),
      known: titleOfTmdbItem(related),
      item: this.owned.get(related.id),
    }))
  }

  /** Opens the title's page, or says that the active list doesn't have it. */
  async open({ title, known, item }: RelatedTitle) {
    if (!title) return
    const found = item === undefined ? await this.find(known) : item
    if (found) await openTitleDetails(found)
    else if (found === null) await showNotInCatalogSheet(this.#app, title)
    else replaceSnackBar('No se pudo completar la búsqueda.', { error: true })
  }

  /** Finds the title in the active list. Null if it isn't there, undefined if the lookup fails. */
  private find(title: KnownTitle): Promise<StreamItem | null | undefined> {
    const kind: TitleKind = this.#item.type === 'series' ? 'series' : 'movie'
    return this.#app.catalog.titles.findTitle(kind, title).catch(() => undefined)
  }

  private async lookUp() {
    const isWanted = this.#lookups.begin()
    const { related } = this.#metadata
    const items = await Promise.all(related.map(title => this.find(titleOfTmdbItem(title))))
    if (isWanted()) runInAction(() => (this.owned = new Map(related.map(({ id }, i) => [id, items[i]]))))
  }

  /** Loads other titles from the item's group, leaving out copies with the same name. */
  private async loadGroup() {
    const { catalog, device } = this.#app
    const { name, type, categoryName: group } = this.#item
    const providerId = findProviderForItem(catalog.providers, this.#item)?.id
    if (providerId === undefined || !group.trim()) return
    const isWanted = this.#groups.begin()
    try {
      const page = await device.data.findStreamsPage({ providerId, type, group, limit: 2 * most })
      const isOther = (item: StreamItem) => comparable(item.name) !== comparable(name)
      if (isWanted()) runInAction(() => (this.group = page.filter(isOther).slice(0, most)))
    } catch (error) {
      log.warn('[RelatedTitles]', error)
    }
  }
}

const comparable = (name: string) => name.trim().toLowerCase()

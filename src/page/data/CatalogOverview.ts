import { makeAutoObservable, observableRef, runInAction } from 'mobx'
import { type ContentKind, type StreamItem, streamTypeOf } from '../../core/catalog'
import { log } from '../../core/log'
import type { DataApi } from '../../device/api'
import type { ProvidersState } from './ProvidersState'

interface KindOverview {
  /** In the file's order for an M3U list, in alphabetical order for a provider's account. */
  readonly groupNames: readonly string[]
  /** The first items, at most 50. */
  readonly sample: readonly StreamItem[]
  readonly count: number
}

type Data = Pick<
  DataApi,
  'getDistinctCategories' | 'getHomeSampleStreams' | 'countStreamsByType' | 'restoreCategoryCacheForProvider'
>

const nothing: KindOverview = { groupNames: [], sample: [], count: 0 }

interface Known {
  providerId?: number
  edition?: string
  kinds: Partial<Record<ContentKind, KindOverview>>
}

/** Groups, item counts and first items of the active provider, read without paging through its whole catalog. */
export class CatalogOverview {
  private known: Known = { kinds: {} }
  readonly #providers: ProvidersState
  readonly #data: Data

  constructor(providers: ProvidersState, data: Data) {
    this.#providers = providers
    this.#data = data
    makeAutoObservable<this, 'known'>(this, {
      of: false,
      known: observableRef,
    })
  }

  of(kind: ContentKind): KindOverview {
    const { providerId, kinds } = this.known
    return (providerId === this.#providers.activeProviderId && kinds[kind]) || nothing
  }

  /** True once the active list's overview has been read, or couldn't be read. */
  get isLoaded(): boolean {
    return this.known.providerId !== undefined && this.known.providerId === this.#providers.activeProviderId
  }

  /**
   * True if the overview has been read since the active list or its items last changed. During a list's first import,
   * it may still contain only channels.
   */
  get isUpToDate(): boolean {
    return this.known.edition !== undefined && this.known.edition === this.#providers.edition
  }

  /** Whether there is anything to show. If not, the catalog is restored when the user returns to the window. */
  get hasItems(): boolean {
    return (['live', 'movies', 'series'] as const).some(kind => this.of(kind).count > 0)
  }

  async reload() {
    const { activeProviderId: providerId, edition } = this.#providers
    if (providerId === undefined) return
    try {
      const kinds = await this.read(providerId)
      if (edition !== this.#providers.edition) return
      runInAction(() => (this.known = { providerId, edition, kinds }))
      // Reads the cached group names, and prepares searches and title lookups. Runs last, because the screens need
      // their data first.
      await this.#data.restoreCategoryCacheForProvider(providerId)
    } catch (error) {
      log.warn('[Catalog] overview:', error)
      // Counts as loaded, so that no screen keeps waiting for data that can't be read.
      runInAction(() => {
        if (this.known.providerId !== providerId) this.known = { providerId, kinds: {} }
      })
    }
  }

  private async read(providerId: number): Promise<Record<ContentKind, KindOverview>> {
    const groupsOf = (kind: ContentKind) => this.#data.getDistinctCategories(providerId, streamTypeOf(kind))
    const [live, movies, series, items, counts] = await Promise.all([
      groupsOf('live'),
      groupsOf('movies'),
      groupsOf('series'),
      this.#data.getHomeSampleStreams(providerId),
      this.#data.countStreamsByType(providerId),
    ])
    const sample = (type: StreamItem['type']) => items.filter(item => item.type === type)
    return {
      live: { groupNames: live, sample: sample('live'), count: counts.live },
      movies: { groupNames: movies, sample: sample('movie'), count: counts.movie },
      series: { groupNames: series, sample: sample('series'), count: counts.series },
    }
  }
}

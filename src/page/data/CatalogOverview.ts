import { makeAutoObservable, observableRef, runInAction } from 'mobx'
import { type ContentKind, type StreamItem, streamTypeOf } from '../../core/catalog'
import { log } from '../../core/log'
import type { DataApi } from '../../device/api'
import type { ProvidersState } from './ProvidersState'

interface KindOverview {
  /** In the provider's order. */
  readonly groupNames: readonly string[]
  /** The first 50 at most. */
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

/** What is known of the active provider's whole catalog without paging through it. */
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

  /** The active list is known by now. */
  get isLoaded(): boolean {
    return this.known.providerId !== undefined && this.known.providerId === this.#providers.activeProviderId
  }

  /** Nothing has been stored since: during its first import a list has channels alone. */
  get isUpToDate(): boolean {
    return this.known.edition !== undefined && this.known.edition === this.#providers.edition
  }

  /** Whether there is anything to show. Without it a window that comes back restores the catalog. */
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
      // The screens have what they need: time to prepare the first search, and the keys of new titles.
      await this.#data.restoreCategoryCacheForProvider(providerId)
    } catch (error) {
      log.warn('[Catalog] overview:', error)
      // Nobody waits any longer for what can't be read.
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

import { makeAutoObservable, observableRef, runInAction } from 'mobx'
import { type ContentKind, type StreamItem, streamTypeOf } from '../../core/catalogue'
import type { DataApi, StreamCounts } from '../../device/api'
import type { ProvidersState } from './ProvidersState'

interface Overview {
  providerId: number
  groupNames: Record<ContentKind, string[]>
  sample: StreamItem[]
  counts: StreamCounts
}

const nothing: readonly never[] = []

/** What is known of the active provider's whole catalogue without paging through it. */
export class CatalogOverview {
  private known?: Overview = undefined
  private readonly providers: ProvidersState
  private readonly data: Pick<
    DataApi,
    'getDistinctCategories' | 'getHomeSampleStreams' | 'countStreamsByType'
  >

  constructor(
    providers: ProvidersState,
    data: Pick<DataApi, 'getDistinctCategories' | 'getHomeSampleStreams' | 'countStreamsByType'>,
  ) {
    this.providers = providers
    this.data = data
    makeAutoObservable<this, 'known' | 'providers' | 'data'>(this, {
      known: observableRef,
      providers: false,
      data: false,
    })
  }

  /** In the provider's order. */
  groupNamesOf(kind: ContentKind): readonly string[] {
    return this.current?.groupNames[kind] ?? nothing
  }

  /** At most 50 items of each kind, all kinds together. */
  get sample(): readonly StreamItem[] {
    return this.current?.sample ?? nothing
  }

  get counts(): StreamCounts | undefined {
    return this.current?.counts
  }

  async reload() {
    const { activeProviderId, edition } = this.providers
    if (activeProviderId === undefined) return
    try {
      const known = await this.read(activeProviderId)
      if (edition === this.providers.edition) runInAction(() => (this.known = known))
    } catch (error) {
      console.warn('[Catalog] overview:', error)
    }
  }

  private async read(providerId: number): Promise<Overview> {
    const groupsOf = (kind: ContentKind) => this.data.getDistinctCategories(providerId, streamTypeOf(kind))
    const [live, movies, series, sample, counts] = await Promise.all([
      groupsOf('live'),
      groupsOf('movies'),
      groupsOf('series'),
      this.data.getHomeSampleStreams(providerId),
      this.data.countStreamsByType(providerId),
    ])
    return { providerId, groupNames: { live, movies, series }, sample, counts }
  }

  private get current(): Overview | undefined {
    return this.known?.providerId === this.providers.activeProviderId ? this.known : undefined
  }
}

import { RpcTarget } from 'capnweb'
import type { DiscoveryApi } from './api'

export class DiscoveryService extends RpcTarget implements DiscoveryApi {
  async hasMetadataKey() {
    return false
  }

  async fetchTmdbList() {
    return []
  }

  async randomTrendingPicks() {
    return []
  }

  async discoverByGenrePage() {
    return { items: [], totalPages: 0 }
  }

  async loadPlatformNewsDaily() {
    return []
  }

  async searchTmdbTitles() {
    return []
  }

  async fetchProviderLogos() {
    return {}
  }

  async fetchTmdbDetails() {
    return null
  }

  async movieOverviewForTmdbId() {
    return null
  }

  async fetchTrailerKey() {
    return null
  }

  async fetchSimilarTitles() {
    return []
  }

  async fetchWatchProviders() {
    return { providers: [] }
  }

  async findTmdbMatch() {
    return null
  }

  async fetchXtreamSeriesInfo() {
    return null
  }

  async countProviderClick() {}

  async recordAttributionEvent() {}
}

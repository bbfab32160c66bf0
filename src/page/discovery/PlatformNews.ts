import { makeObservable, observableRef, runInAction } from 'mobx'
import { systemClock, withTimeout } from '../../core/clock'
import { providerIdForRegion, type StreamingPlatform } from '../../core/discovery/streamingPlatforms'
import { log } from '../../core/log'
import type { DiscoveryApi } from '../../device/api'
import type { HomeLists, HomeTitle } from './HomeLists'
import { HomeRow } from './HomeRow'

interface Services {
  lists: Pick<HomeLists, 'hasKey' | 'fetchTmdbList'>
  discovery: Pick<DiscoveryApi, 'loadPlatformNewsDaily'>
}

interface Options {
  most: number
  /** Falls back to this week's trending films if there are no titles or they can't be loaded. */
  orTrending?: boolean
}

const longestWaitMs = 14_000

/** Popular titles on the selected streaming service; different ones each day. */
export class PlatformNews extends HomeRow<HomeTitle> {
  platform: StreamingPlatform | undefined = undefined
  readonly #services: Services
  readonly #options: Options
  #region = ''

  constructor(services: Services, options: Options, clock = systemClock) {
    super(
      {
        source: () => {
          const { platform } = this
          if (!platform || !services.lists.hasKey) return undefined
          return { owner: `${platform.id}`, edition: `${platform.id} ${this.#region}` }
        },
        load: () => this.#load(this.platform!),
      },
      clock,
    )
    this.#services = services
    this.#options = options
    makeObservable(this, { platform: observableRef })
  }

  /** Loads the titles of a platform. Without a platform, empties the row. */
  async show(platform: StreamingPlatform | undefined, region: string) {
    this.#region = region
    runInAction(() => (this.platform = platform))
    if (platform) await this.load()
    else this.clear()
  }

  async #load(platform: StreamingPlatform) {
    const watchProviderId = providerIdForRegion(platform, this.#region)
    const { discovery, lists } = this.#services
    const answer = discovery.loadPlatformNewsDaily(watchProviderId, this.#region)
    const titles = await withTimeout(this.clock, longestWaitMs, answer).catch(error => {
      log.warn('[Home] platform news:', error)
      return []
    })
    const news = titles.slice(0, this.#options.most).filter(({ id, title }) => Number(id) > 0 && title)
    if (news.length > 0) return { items: news }
    const trending = this.#options.orTrending && (await lists.fetchTmdbList('trendingMoviesWeek'))
    return trending ? { ...trending, isPart: true } : undefined
  }
}

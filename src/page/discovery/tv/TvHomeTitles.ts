import { makeObservable, observable, runInAction } from 'mobx'
import { platformsForRegion, type StreamingPlatform } from '../../../core/discovery/streamingPlatforms'
import type { AppObjects } from '../../window/AppObjects'
import { BegunTitles } from '../BegunTitles'
import { FeaturedTitles } from '../FeaturedTitles'
import { HomeLists } from '../HomeLists'
import { HomeRow } from '../HomeRow'
import { PlatformNews } from '../PlatformNews'
import { loadAiPicks } from './aiPicks'

/** What the TV home has loaded. */
export class TvHomeTitles {
  readonly lists: HomeLists
  readonly hero: FeaturedTitles
  readonly begun: BegunTitles
  readonly picks
  readonly news: PlatformNews
  /** Of the user's list, in the place of picks and news where there is no key for film data. */
  readonly own
  /** Empty until the device has told where it is. */
  region = ''

  constructor(app: AppObjects) {
    const { data, discovery } = app.device
    const lists = new HomeLists(app)
    const source = () => lists.source
    this.lists = lists
    this.hero = new FeaturedTitles(lists, { most: 6, stepMs: 6000, preferences: app.preferences })
    this.begun = new BegunTitles(app, { isTv: true, most: 18 })
    this.picks = new HomeRow({ source, load: () => loadAiPicks({ lists, data }) })
    this.news = new PlatformNews({ lists, discovery }, { most: 12 })
    this.own = {
      movie: new HomeRow({ source, load: () => lists.fetchTmdbList('trendingMoviesWeek') }),
      series: new HomeRow({ source, load: () => lists.fetchTmdbList('trendingSeriesWeek') }),
    }
    makeObservable(this, { region: observable })
  }

  get platforms(): readonly StreamingPlatform[] {
    return this.region ? platformsForRegion('tv', this.region) : []
  }

  /** The country decides which services there are. */
  setRegion(region: string) {
    runInAction(() => (this.region = region))
    void this.news.show(this.platforms[0], region)
  }

  setSeen(isSeen: boolean) {
    this.hero.setSeen(isSeen)
  }

  refresh() {
    const { hero, picks, news, own, lists } = this
    const rows = lists.hasKey ? [picks, news] : [own.movie, own.series]
    for (const row of [hero, ...rows]) void row.refresh()
  }
}

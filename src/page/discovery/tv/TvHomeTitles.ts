import { makeObservable, observable, runInAction } from 'mobx'
import { platformsForRegion, type StreamingPlatform } from '../../../core/discovery/streamingPlatforms'
import type { AppObjects } from '../../window/AppObjects'
import { BegunTitles } from '../BegunTitles'
import { FeaturedTitles } from '../FeaturedTitles'
import { HomeLists } from '../HomeLists'
import { PlatformNews } from '../PlatformNews'

/** Titles that several rows of the TV home share, or that its screen needs. */
export class TvHomeTitles {
  readonly lists: HomeLists
  readonly hero: FeaturedTitles
  readonly begun: BegunTitles
  readonly news: PlatformNews
  /** Empty until the device has reported its region. */
  region = ''

  constructor(app: AppObjects) {
    this.lists = new HomeLists(app)
    this.hero = new FeaturedTitles(this.lists, { most: 6, stepMs: 6000, preferences: app.preferences })
    this.begun = new BegunTitles(app, { isTv: true, most: 18 })
    this.news = new PlatformNews({ lists: this.lists, discovery: app.device.discovery }, { most: 12 })
    makeObservable(this, { region: observable })
  }

  get platforms(): readonly StreamingPlatform[] {
    return this.region ? platformsForRegion('tv', this.region) : []
  }

  /** Sets the country, which determines the streaming services, and selects the first of them. */
  setRegion(region: string) {
    runInAction(() => (this.region = region))
    void this.news.show(this.platforms[0], region)
  }
}

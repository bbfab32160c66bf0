/**
 * The contract between the page and the device. Video and artwork are sent separately (see `Device.routes`). Each
 * service is described in an `api.ts` in its own folder; the page imports these types from here, and nothing else from
 * the device.
 *
 * Plain data is passed by value. Objects with methods are passed by reference, and live until they are disposed or the
 * window closes. Services check the arguments they receive, because TypeScript's types don't exist at run time.
 */
import type { AccountApi } from './account/api'
import type { DataApi, DatabaseApi } from './data/api'
import type { DiscoveryApi } from './discovery/api'
import type { DownloadsApi } from './downloads/api'
import type { PlatformApi } from './platform/api'
import type { PlayerApi } from './player/api'
import type { SearchApi } from './search/api'
import type { SourcesApi } from './sources/api'
import type { GuideApi } from './sources/guide/api'

export type * from './account/api'
export type * from './data/api'
export type * from './discovery/api'
export type * from './downloads/api'
export type * from './platform/api'
export type * from './player/api'
export type * from './search/api'
export type * from './sources/api'
export type * from './sources/guide/api'

export interface DeviceApi {
  readonly account: AccountApi
  readonly player: PlayerApi
  readonly platform: PlatformApi
  readonly database: DatabaseApi
  readonly data: DataApi
  readonly guide: GuideApi
  readonly search: SearchApi
  readonly sources: SourcesApi
  readonly discovery: DiscoveryApi
  readonly downloads: DownloadsApi
}

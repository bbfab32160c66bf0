import { serverOf } from '../addresses/accounts'
import type { StreamItem } from './streamItem'

/** A list added on this device is "new" until an import has added items. */
export type SyncStatus = 'new' | 'ok' | 'partial' | 'importing' | 'error'

/** The kinds of items that a list can contain. */
export type ImportedKind = 'live' | 'movie' | 'series'

/** One of the user's lists: a playlist address or an account. Times are milliseconds since the epoch. */
export interface IptvProvider {
  /** 0 until the provider is stored. */
  id: number
  name: string
  isM3u: boolean
  isActive: boolean
  m3uUrl: string | null
  xtreamBaseUrl: string | null
  xtreamUser: string | null
  /** Kept in the secure store, never in the database. */
  xtreamPassword: string | null
  /** Number of items in the last import. */
  channelCount: number
  createdAt: number
  lastUpdated: number
  lastSyncAt: number | null
  lastSyncStatus: SyncStatus | null
  lastSyncMessage: string | null
  /** What the last import failed to get. A kind that the list doesn't have isn't a failure. */
  failedKinds: readonly ImportedKind[]
  legalAcceptedAt: number | null
  legalAcceptedVersion: number | null
  excludeArabic: boolean
  showAdultContent: boolean
  showArabicContent: boolean
  customColor: number | null
  iconName: string | null
}

export type NewProvider = Pick<IptvProvider, 'isM3u' | 'name'> &
  Partial<
    Pick<
      IptvProvider,
      | 'm3uUrl'
      | 'xtreamBaseUrl'
      | 'xtreamUser'
      | 'xtreamPassword'
      | 'isActive'
      | 'legalAcceptedAt'
      | 'legalAcceptedVersion'
    >
  >

export function newProvider(given: NewProvider, now = Date.now()): IptvProvider {
  return {
    id: 0,
    isActive: false,
    m3uUrl: null,
    xtreamBaseUrl: null,
    xtreamUser: null,
    xtreamPassword: null,
    channelCount: 0,
    createdAt: now,
    lastUpdated: now,
    lastSyncAt: null,
    lastSyncStatus: null,
    lastSyncMessage: null,
    failedKinds: [],
    legalAcceptedAt: null,
    legalAcceptedVersion: null,
    excludeArabic: false,
    showAdultContent: true,
    showArabicContent: true,
    customColor: null,
    iconName: null,
    ...given,
  }
}

/** Whether the address or account is complete enough to download anything. */
export function hasUsableSource(provider: IptvProvider): boolean {
  const needed = provider.isM3u
    ? [provider.m3uUrl]
    : [provider.xtreamBaseUrl, provider.xtreamUser, provider.xtreamPassword]
  return needed.every(text => text?.trim())
}

/** A list without a name is named after its server. */
export function listNameOf({
  name,
  isM3u,
  m3uUrl,
  xtreamBaseUrl,
}: Pick<IptvProvider, 'name' | 'isM3u' | 'm3uUrl' | 'xtreamBaseUrl'>): string {
  const server = serverOf((isM3u ? m3uUrl : xtreamBaseUrl) ?? '')
  return name.trim() || (server ? new URL(server).hostname : 'Mi lista')
}

export function activeProvider(providers: readonly IptvProvider[]): IptvProvider | undefined {
  return providers.find(provider => provider.isActive)
}

/** The item's provider; undefined if that is gone. Items without a provider id belong to the active one. */
export function findProviderForItem(
  providers: readonly IptvProvider[],
  item: Pick<StreamItem, 'providerId'>,
): IptvProvider | undefined {
  return item.providerId
    ? providers.find(provider => provider.id === item.providerId)
    : activeProvider(providers)
}

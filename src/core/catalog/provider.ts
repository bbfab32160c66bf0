import { serverOf } from '../addresses/accounts'
import type { StreamItem } from './streamItem'

/**
 * State of a provider's last import. "new" means that the provider was just added, and its first import hasn't stored
 * any items yet.
 */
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
  /**
   * Often just a placeholder, as in the records from `getAllProviders`. The password itself is kept in the secure
   * store, never in the database.
   */
  xtreamPassword: string | null
  /** Number of stored channels, films and series after the last import. */
  channelCount: number
  createdAt: number
  lastUpdated: number
  lastSyncAt: number | null
  lastSyncStatus: SyncStatus | null
  lastSyncMessage: string | null
  /**
   * The kinds missing after a partial import, which the next refresh loads. Leaves out kinds that the list doesn't have
   * or that didn't fit on the disk. Empty if the whole import failed.
   */
  failedKinds: readonly ImportedKind[]
  legalAcceptedAt: number | null
  legalAcceptedVersion: number | null

  // Part of the stored format; the player itself doesn't read them.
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

/** The provider's name or, if it has none, the host name of its server. */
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

/**
 * Finds the item's provider; undefined if it was deleted. Items without a provider id belong to the active provider.
 */
export function findProviderForItem(
  providers: readonly IptvProvider[],
  item: Pick<StreamItem, 'providerId'>,
): IptvProvider | undefined {
  return item.providerId
    ? providers.find(provider => provider.id === item.providerId)
    : activeProvider(providers)
}

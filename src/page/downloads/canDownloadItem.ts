import type { IptvProvider, StreamItem } from '../../core/catalog'

/** True for films and episodes from a provider account. Channels, and anything from a playlist, can't be downloaded. */
export function canDownloadItem(
  { type, providerId, url }: Pick<StreamItem, 'type' | 'providerId' | 'url'>,
  providers: readonly IptvProvider[],
): boolean {
  if (type === 'live') return false
  const provider = providers.find(({ id }) => id === providerId)
  return provider ? !provider.isM3u : /\/(movie|series)\//i.test(url)
}

import type { IptvProvider, StreamItem } from '../../core/catalog'

/** Films and episodes from an account can be downloaded; those from a plain list can't. */
export function canDownloadItem(
  { type, providerId, url }: Pick<StreamItem, 'type' | 'providerId' | 'url'>,
  providers: readonly IptvProvider[],
): boolean {
  if (type === 'live') return false
  const provider = providers.find(({ id }) => id === providerId)
  return provider ? !provider.isM3u : /\/(movie|series)\//i.test(url)
}

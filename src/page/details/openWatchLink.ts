import type { TitleToWatch, WatchProviderOffer } from '../../core/discovery/watchProviders'
import { openExternalLink } from '../ui/links/openExternalLink'
import type { AppObjects } from '../window/AppObjects'

interface WatchLink {
  /** From `buildProviderLink` or, without a `provider`, from `addWhereToWatchUtm`. */
  url: string
  /** Where on the screen the link is, such as "tv_donde_ver_provider". */
  source: string
  /**
   * The service that the viewer selected, even if `url` leads to the page that lists all services. Undefined if the
   * viewer selected that page itself.
   */
  provider?: WatchProviderOffer
  /** Asks before opening the link in the browser. */
  confirm?: boolean
}

/**
 * Opens a title's page at a streaming service, or the page that lists all services that have the title. The device
 * counts the clicks for each service.
 */
export async function openWatchLink(
  app: AppObjects,
  { kind, tmdbId, title }: TitleToWatch,
  { url, source, provider, confirm }: WatchLink,
): Promise<void> {
  const { discovery } = app.device
  if (provider) await discovery.countProviderClick(provider.providerId, provider.providerName)
  const service = provider && { provider: provider.providerName, offers: provider.offers }
  await discovery.recordAttributionEvent({ kind, tmdbId, title, url, source, ...service })
  await openExternalLink(app, url, provider?.providerName ?? 'disponibilidad externa', { confirm })
}

import type { TitleToWatch, WatchProviderOffer } from '../../core/discovery/watchProviders'
import { openExternalLink } from '../ui/links/openExternalLink'
import type { AppObjects } from '../window/AppObjects'

interface WatchLink {
  /** As `buildProviderLink` makes it. */
  url: string
  /** The place on the screen, as in "tv_donde_ver_provider". */
  source: string
  /** Without one the link leads to the page that lists all services. */
  provider?: WatchProviderOffer
  /** Asks before it leaves the player. */
  confirm?: boolean
}

/** Leaves for a streaming service that has the title; the device counts which. */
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

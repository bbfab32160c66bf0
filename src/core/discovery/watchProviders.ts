import type { TitleKind } from '../catalog'
import { fieldText, isJsonObject, type JsonObject } from '../json'

import { kindOfTmdbItem, mediaTypeOf, type TmdbImageUrl, type TmdbItem } from './tmdbItem'

const offerKinds = ['subscription', 'rent', 'buy', 'free', 'ads'] as const
export type OfferKind = (typeof offerKinds)[number]

/** A streaming service that offers a title. */
export interface WatchProviderOffer {
  /** The metadata service's id for this streaming service. */
  providerId: number
  providerName: string
  /** Empty if the service has no logo. */
  logoUrl: string
  offers: OfferKind[]
}

/** Where a title can be watched in one country. */
export interface WatchProviders {
  providers: WatchProviderOffer[]
  /** The page that links to all of these services; missing or empty if there is none. */
  link?: string
}

const labels: Record<OfferKind, string> = {
  subscription: 'Suscripción',
  rent: 'Alquiler',
  buy: 'Compra',
  free: 'Gratis',
  ads: 'Con anuncios',
}

/** What a kind of offer is called on screen. Unknown kinds stay as they are. */
export const offerKindLabel = (kind: string): string => labels[kind as OfferKind] ?? kind

const listNames: Record<OfferKind, string> = {
  subscription: 'flatrate',
  rent: 'rent',
  buy: 'buy',
  free: 'free',
  ads: 'ads',
}

/**
 * Reads the offers for the first of these regions that the answer contains. Undefined if it contains none of them:
 * offers elsewhere are of no use. Throws if the offers have the wrong format.
 */
export function readWatchProviders(
  answer: unknown,
  regions: string[],
  imageUrl: TmdbImageUrl,
): WatchProviders | undefined {
  const results = isJsonObject(answer) ? answer.results : undefined
  if (!isJsonObject(results)) return undefined
  const entry = regions.map(region => results[region]).find(isJsonObject)
  if (!entry) return undefined

  const offersOf = (kind: OfferKind) => recordsIn(entry[listNames[kind]])
  const kindsOf = new Map<number, Set<OfferKind>>()
  for (const kind of offerKinds) {
    for (const { provider_id: id } of offersOf(kind)) {
      if (typeof id === 'number')
        kindsOf.set(Math.trunc(id), (kindsOf.get(Math.trunc(id)) ?? new Set()).add(kind))
    }
  }
  // If a service has several names in the answer, the last one wins.
  const providers = new Map<number, WatchProviderOffer>()
  for (const kind of ['subscription', 'rent', 'buy', 'ads', 'free'] as const) {
    for (const { provider_id, provider_name, logo_path } of offersOf(kind)) {
      const providerName = fieldText(provider_name)
      if (provider_id == null || !providerName) continue
      if (typeof provider_id !== 'number') throw new TypeError('The id of a service is not a number')
      const providerId = Math.trunc(provider_id)
      const offers = [...kindsOf.get(providerId)!]
      providers.set(providerId, { providerId, providerName, logoUrl: imageUrl('w300', logo_path), offers })
    }
  }
  return {
    providers: [...providers.values()].sort((a, b) =>
      compareTexts(a.providerName.toLowerCase(), b.providerName.toLowerCase()),
    ),
    link: fieldText(entry.link),
  }
}

const compareTexts = (a: string, b: string) => (a < b ? -1 : a > b ? 1 : 0)

function recordsIn(list: unknown): JsonObject[] {
  if (list == null) return []
  if (!Array.isArray(list)) throw new TypeError('The offers are not a list')
  return list.filter(isJsonObject)
}

/** A title to watch at a streaming service. */
export interface TitleToWatch {
  kind: TitleKind
  tmdbId: number
  title: string
  /** Spain by default. */
  region?: string
}

export const titleToWatch = (item: TmdbItem): TitleToWatch => ({
  kind: kindOfTmdbItem(item),
  tmdbId: Number(item.id),
  title: item.title,
})

/**
 * Addresses that lead straight to a title at a streaming service, by the service's id or its name in lower case. They
 * may contain {title}, {tmdb_id}, {media} and {region}. So far no service publishes a reliable one.
 */
const deepLinks: Record<string, string> = {}

/**
 * The address to open for a streaming service: the title's own page at that service if it is known, otherwise
 * `fallback`, the page that lists all services. Undefined if there is no valid address.
 */
export function buildProviderLink(
  title: TitleToWatch,
  { providerId, providerName }: Pick<WatchProviderOffer, 'providerId' | 'providerName'>,
  fallback: string | undefined,
  templates = deepLinks,
): string | undefined {
  const template = templates[providerId] ?? templates[providerName.trim().toLowerCase()]
  const link = template?.trim() ? filledIn(template, title) : fallback
  return link && addWhereToWatchUtm(link, title.kind)
}

function filledIn(template: string, { kind, tmdbId, title, region = 'ES' }: TitleToWatch): string {
  return template
    .replaceAll('{title}', () => encodeURIComponent(title.trim()))
    .replaceAll('{tmdb_id}', String(tmdbId))
    .replaceAll('{media}', mediaTypeOf(kind))
    .replaceAll('{region}', () => region.trim().toUpperCase())
}

/**
 * Adds parameters that tell streaming services that a visitor comes from this player. Parameters already in the address
 * stay as they are. Undefined if the address is invalid.
 */
export function addWhereToWatchUtm(url: string, kind: TitleKind): string | undefined {
  if (!URL.canParse(url.trim())) return undefined
  const address = new URL(url.trim())
  const campaign = {
    utm_source: 'telvane',
    utm_medium: 'in_app_referral',
    utm_campaign: 'where_to_watch',
    utm_content: mediaTypeOf(kind),
  }
  const values = new Map(address.searchParams)
  for (const [name, value] of Object.entries(campaign)) if (!values.has(name)) values.set(name, value)
  address.search = String(new URLSearchParams([...values]))
  return address.href
}

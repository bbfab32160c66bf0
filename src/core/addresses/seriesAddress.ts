import { additionalInfo, findProviderForItem, type IptvProvider, type StreamItem, textOf } from '../catalog'
import { accountPlaceholders, serverOf } from './accounts'

/** The parts of a series' address. If it contains placeholders for user name and password, these are kept. */
export interface XtreamSeriesUrlParts {
  /** Ends with "/". */
  baseUrl: string
  username: string
  password: string
  seriesId: string
}

/** Splits the address of a series into its parts. Undefined for any other address. */
export function parseXtreamSeriesUrl(address: string): XtreamSeriesUrlParts | undefined {
  const text = address.trim()
  if (!URL.canParse(text)) return undefined
  const url = new URL(text)
  const segments = url.pathname.split('/').slice(1)
  const position = segments.indexOf('series')
  const [username, password, file] = segments.slice(position + 1)
  const seriesId = position < 0 ? undefined : file?.replace(/\.[^.]*$/, '')
  if (!username || !password || !seriesId) return undefined
  const path = segments.slice(0, position).map(segment => `${segment}/`)
  return { baseUrl: `${url.protocol}//${url.host}/${path.join('')}`, username, password, seriesId }
}

/**
 * Builds an episode's address. The id and extension come from the server and are escaped, so that they can't lead to
 * any other address.
 */
export function buildEpisodeUrl(series: XtreamSeriesUrlParts, episodeId: string, extension: string): string {
  const { baseUrl, username, password } = series
  const file = [episodeId, extension.trim() ? extension : 'mp4'].map(encodeURIComponent).join('.')
  return `${baseUrl}series/${username}/${password}/${file}`
}

type SeriesItem = Pick<StreamItem, 'url' | 'providerId' | 'additionalInfoJson' | 'rawData'>

/** The id by which the server knows the series, read from the item's address or its stored fields. */
export function streamItemSeriesId(item: SeriesItem): string | undefined {
  return (
    parseXtreamSeriesUrl(item.url)?.seriesId ||
    additionalInfo(item)?.series_id?.trim() ||
    seriesIdInRecord(item.rawData) ||
    undefined
  )
}

function seriesIdInRecord(rawData: string | null): string {
  try {
    return textOf(JSON.parse(rawData ?? '')?.series_id ?? null).trim()
  } catch {
    return ''
  }
}

/**
 * The series' address, from which the addresses of its episodes are built. If the item's own address has another
 * format, one is built from the provider's account where possible.
 */
export function seriesStreamUrlFor(item: SeriesItem, providers: readonly IptvProvider[]): string | undefined {
  const own = item.url.trim()
  if (parseXtreamSeriesUrl(own)) return own
  const seriesId = streamItemSeriesId(item)
  const provider = findProviderForItem(providers, item)
  const server = serverOf(provider?.xtreamBaseUrl ?? '')
  if (!seriesId || !server || !provider?.xtreamUser?.trim() || !provider.xtreamPassword?.trim()) {
    return own || undefined
  }
  const { user, password } = accountPlaceholders(provider.id)
  return `${server}/series/${user}/${password}/${seriesId}.ts`
}

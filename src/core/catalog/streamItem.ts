/** Types of catalog items. The database stores their index in this list, so never change the order. */
export const streamTypes = ['live', 'movie', 'series', 'unknown'] as const
export type StreamType = (typeof streamTypes)[number]

/** The sections of the catalog, as the screens name them. */
export type ContentKind = 'live' | 'movies' | 'series'

/** The kinds of titles that have a details page. */
export type TitleKind = 'movie' | 'series'

export function streamTypeOf(kind: ContentKind): Exclude<StreamType, 'unknown'> {
  return kind === 'movies' ? 'movie' : kind
}

export const contentKindOf = (kind: TitleKind): ContentKind => (kind === 'movie' ? 'movies' : 'series')

/** One catalog entry of a provider: a channel, a film or a series. Times are milliseconds since the epoch. */
export interface StreamItem {
  /** 0 until the item is stored. Changes with every import: use `streamItemKey` to identify an item. */
  id: number
  providerId: number | null
  type: StreamType
  name: string
  /** Contains account placeholders instead of user name and password. */
  url: string
  /** The provider's group. */
  categoryName: string
  logo: string | null
  languageTag: string | null
  qualityTag: string | null
  /** Read from the name: "4K", "FHD", "HD" or "SD", or else a label such as "HEVC". */
  resolution: string | null
  /** As marked by the provider or the import. Screens use `isAdultItem`. */
  isAdultContent: boolean
  /**
   * An earlier result of `isAdultItem`, for items of which only some fields are known: downloads, and watched items
   * that have left their list.
   */
  isAdultVerdict?: boolean
  isFavorite: boolean
  lastWatched: number | null
  /** Extra fields as a JSON object; read them with `additionalInfo`. */
  additionalInfoJson: string | null

  // Part of the stored format; the player itself doesn't fill them.
  bitrate: number | null
  positionInSeconds: number
  rawData: string | null

  // Part of the stored format; the player itself doesn't read them.
  /** "UN" when unknown. */
  countryCode: string
  currentProgram: string | null
  isArabic: boolean
}

export type NewStreamItem = Partial<StreamItem> & Pick<StreamItem, 'name' | 'url' | 'categoryName'>

export function newStreamItem(fields: NewStreamItem): StreamItem {
  return {
    id: 0,
    providerId: null,
    type: 'unknown',
    logo: null,
    countryCode: 'UN',
    languageTag: null,
    qualityTag: null,
    resolution: null,
    bitrate: null,
    currentProgram: null,
    isAdultContent: false,
    isArabic: false,
    isFavorite: false,
    lastWatched: null,
    positionInSeconds: 0,
    additionalInfoJson: null,
    rawData: null,
    ...fields,
  }
}

/**
 * The key by which favourites, history and hidden items identify an item: its address or, without one, its row id. If
 * an import changes the address, it also updates favourites and history.
 */
export function streamItemKey(item: Pick<StreamItem, 'id' | 'url'>): string {
  return item.url.trim() || String(item.id)
}

/** All keys by which favourites, history and hidden items may identify an item: older entries use its row id. */
export function streamItemKeys(item: Pick<StreamItem, 'id' | 'url'>): string[] {
  const address = item.url.trim()
  const keys = address ? [address] : []
  if (item.id > 0) keys.push(String(item.id))
  return keys
}

/**
 * Imports fill the fields in `core/titles/extras.ts`; look-ups fill `mood` and the fields in `tmdbMatch.ts`. Other
 * fields that are read, such as `language_tag`, are part of the stored format, but the player itself doesn't fill them.
 */
export type StreamExtras = Record<string, string>

const decodedExtras = new WeakMap<object, { json: string; extras: StreamExtras | null }>()

/** An item's extra fields, decoded once; null if there are none or they can't be read. */
export function additionalInfo(item: Partial<Pick<StreamItem, 'additionalInfoJson'>>): StreamExtras | null {
  const json = item.additionalInfoJson
  if (!json) return null
  const known = decodedExtras.get(item)
  if (known?.json === json) return known.extras
  const extras = decodeExtras(json)
  decodedExtras.set(item, { json, extras })
  return extras
}

export function setAdditionalInfo(item: Pick<StreamItem, 'additionalInfoJson'>, extras: StreamExtras | null) {
  item.additionalInfoJson = extras && Object.keys(extras).length > 0 ? JSON.stringify(extras) : null
}

function decodeExtras(json: string): StreamExtras | null {
  try {
    const value: unknown = JSON.parse(json)
    if (typeof value !== 'object' || value === null || Array.isArray(value)) return null
    return Object.fromEntries(Object.entries(value).map(([key, entry]) => [key, textOf(entry)]))
  } catch {
    return null
  }
}

/** Any decoded value as a string; empty for null. */
export function textOf(value: unknown): string {
  if (value === null) return ''
  return typeof value === 'object' ? JSON.stringify(value) : String(value)
}

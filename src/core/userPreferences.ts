import { addressInList } from './addresses/accounts'
import { type ContentKind, streamTypeOf, textOf } from './catalog'
import { type MovedGroup, prefixesToday } from './groups/movedGroups'
import type { GroupPatterns } from './groups/prefixFilter'

/** Lists of strings by provider id. */
export type ListsByProvider = Record<string, string[]>

/** The preference that stores the `UserPreferences` as JSON. */
export const userPreferencesKey = 'telvane.user_preferences.v1'

const mostProviders = 20
const lastShellTab = 5

const texts = (stored: unknown): string[] => (Array.isArray(stored) ? stored.map(textOf) : [])
const trimmedTexts = (stored: unknown): string[] => texts(stored).flatMap(text => text.trim() || [])
const listsByProvider = (stored: unknown): ListsByProvider => {
  if (typeof stored !== 'object' || stored === null) return {}
  const lists = Object.entries(stored).filter(([key, list]) => key.trim() && Array.isArray(list))
  return Object.fromEntries(lists.map(([key, list]) => [key.trim(), trimmedTexts(list)]))
}
const text = (stored: unknown): string => textOf(stored ?? null)
const switchedOff = (stored: unknown): boolean => stored === true
const switchedOn = (stored: unknown): boolean => stored !== false
const wholeNumber = (stored: unknown): number => (Number.isSafeInteger(stored) ? (stored as number) : 0)
const shellTab = (stored: unknown): number =>
  typeof stored === 'number' ? Math.min(lastShellTab, Math.max(0, Math.trunc(stored))) : 0

/** Decodes each stored field, and sets the default for a missing or invalid one. Fields are stored in this order. */
const fields = {
  /** Part of the stored format; the player itself doesn't read it. */
  selectedCountryCodes: texts,
  /** Favourite channels and films by `streamItemKey`; older entries by row id. */
  favoriteStreamIds: trimmedTexts,
  seriesFavoriteStreamIds: trimmedTexts,
  /** Favourite groups of channels. Like those of films and series, they are in the user's order. */
  favoriteCategories: texts,
  favoriteCategoriesByProvider: listsByProvider,
  moviesFavoriteGroups: texts,
  seriesFavoriteGroups: texts,
  watchedEpisodeIds: trimmedTexts,
  favoriteStreamIdsByProvider: listsByProvider,
  seriesFavoriteStreamIdsByProvider: listsByProvider,
  moviesFavoriteGroupsByProvider: listsByProvider,
  seriesFavoriteGroupsByProvider: listsByProvider,
  watchedEpisodeIdsByProvider: listsByProvider,
  /** Ids of the most recently used providers, latest first. Only their favourites and watched marks are kept. */
  recentProviderKeys: trimmedTexts,
  /** The `latest` value of the last `FavoriteMoves` applied. The next call of `getFavoriteMoves` needs it. */
  followedFavoriteMoves: wholeNumber,
  /** Obsolete, always off. */
  excludeArabicContent: (): boolean => false,
  biometricEnabled: switchedOff,
  immersiveMode: switchedOff,
  quickZapping: switchedOff,
  pipEnabled: switchedOn,
  backgroundAudioEnabled: switchedOn,
  autoPasteProviderFieldsEnabled: switchedOn,
  parentalControlEnabled: switchedOff,
  /** Always empty: the device keeps the PIN in its secure store. */
  parentalPin: (): string => '',
  /** Part of the stored format; the player itself reads `lastSectionKey` instead, which is saved without a delay. */
  lastMainShellTabIndex: shellTab,
  lastTvLiveGroup: text,
  lastTvMoviesGroup: text,
  lastTvSeriesGroup: text,
  liveGroupIncludeFiltersByProvider: listsByProvider,
  liveGroupExcludeFiltersByProvider: listsByProvider,
  moviesGroupIncludeFiltersByProvider: listsByProvider,
  moviesGroupExcludeFiltersByProvider: listsByProvider,
  seriesGroupIncludeFiltersByProvider: listsByProvider,
  seriesGroupExcludeFiltersByProvider: listsByProvider,
}

/** The user's favourites, watched marks, group filters and switches. */
export type UserPreferences = { [Field in keyof typeof fields]: ReturnType<(typeof fields)[Field]> }

type StoredPreferences = Partial<Record<keyof UserPreferences, unknown>>

/** The stored record, unchecked; undefined if the text isn't a JSON object. */
export function decodeUserPreferences(text: string): StoredPreferences | undefined {
  try {
    const value: unknown = JSON.parse(text)
    return typeof value === 'object' && value !== null && !Array.isArray(value) ? value : undefined
  } catch {
    return undefined
  }
}

/** An invalid field falls back to its default without affecting the others. */
export function readUserPreferences(stored: StoredPreferences): UserPreferences {
  const read = Object.entries(fields).map(([name, decode]) => [
    name,
    decode(stored[name as keyof typeof fields]),
  ])
  return Object.fromEntries(read) as UserPreferences
}

/**
 * The lists that each provider has separately. The fields on the right store them by provider id, and the fields on the
 * left hold a copy for the latest provider.
 */
const personalLists = {
  favoriteStreamIds: 'favoriteStreamIdsByProvider',
  seriesFavoriteStreamIds: 'seriesFavoriteStreamIdsByProvider',
  favoriteCategories: 'favoriteCategoriesByProvider',
  moviesFavoriteGroups: 'moviesFavoriteGroupsByProvider',
  seriesFavoriteGroups: 'seriesFavoriteGroupsByProvider',
  watchedEpisodeIds: 'watchedEpisodeIdsByProvider',
} as const
export type PersonalList = keyof typeof personalLists

/** The lists that store each section's favourite groups. */
export const groupLists = {
  live: 'favoriteCategories',
  movies: 'moviesFavoriteGroups',
  series: 'seriesFavoriteGroups',
} as const satisfies Record<ContentKind, PersonalList>
const kinds = Object.keys(groupLists) as ContentKind[]

const nothing: string[] = []

export function personalList(
  preferences: UserPreferences,
  list: PersonalList,
  providerId: number | undefined,
): string[] {
  if (providerId === undefined) return nothing
  return preferences[personalLists[list]][providerId] ?? nothing
}

export function withPersonalList(
  preferences: UserPreferences,
  list: PersonalList,
  providerId: number,
  entries: string[],
): UserPreferences {
  const current = withLatestProvider(preferences, providerId)
  return { ...withPersonalListOfOther(current, list, providerId, entries), [list]: entries }
}

/** Replaces one of a provider's lists without making that provider the latest one. */
export function withPersonalListOfOther(
  preferences: UserPreferences,
  list: PersonalList,
  providerId: number,
  entries: string[],
): UserPreferences {
  const byProvider = personalLists[list]
  return { ...preferences, [byProvider]: { ...preferences[byProvider], [providerId]: entries } }
}

/**
 * Changes by re-imports that affect the favourites and groups in the preferences. Each re-import of a list has an entry
 * with the groups that it renamed or put in another section, and a map from old addresses to new ones. One item's old
 * address may be another's new one.
 */
export interface FavoriteMoves {
  latest: number
  moves: { providerId: number; addresses: Record<string, string>; groups: MovedGroup[] }[]
}

export function withMovedFavorites(
  preferences: UserPreferences,
  { latest, moves }: FavoriteMoves,
): UserPreferences {
  let changed = { ...preferences, followedFavoriteMoves: latest }
  for (const { providerId, addresses, groups: moved } of moves) {
    const isLatest = knownProviders(changed)[0] === String(providerId)
    const store = isLatest ? withPersonalList : withPersonalListOfOther
    for (const list of ['favoriteStreamIds', 'seriesFavoriteStreamIds'] as const) {
      const entries = personalList(changed, list, providerId).map(key => addresses[key] ?? key)
      if (entries.length) changed = store(changed, list, providerId, [...new Set(entries)])
    }
    if (moved.length) changed = withMovedGroups(changed, providerId, moved, store)
  }
  return changed
}

/** Updates favourite groups and group filters after groups were renamed or put in another section. */
function withMovedGroups(
  preferences: UserPreferences,
  providerId: number,
  moved: MovedGroup[],
  store: typeof withPersonalList,
): UserPreferences {
  let changed = preferences
  for (const kind of kinds) {
    changed = store(changed, groupLists[kind], providerId, groupsToday(preferences, kind, providerId, moved))
    const patterns = patternsToday(preferences, kind, providerId, moved)
    for (const list of ['include', 'exclude'] as const) {
      const field = groupFilterFields(kind)[list]
      if (patterns[list].length)
        changed = { ...changed, [field]: { ...changed[field], [providerId]: patterns[list] } }
    }
  }
  return changed
}

/** A section's favourite groups after a re-import: first its own, in the user's order, then those from other sections. */
function groupsToday(
  preferences: UserPreferences,
  kind: ContentKind,
  providerId: number,
  moved: MovedGroup[],
) {
  const groups = [kind, ...kinds].flatMap(from => {
    const type = streamTypeOf(from)
    return personalList(preferences, groupLists[from], providerId).flatMap(name => {
      const { to = [type], newName = name } =
        moved.find(group => group.from === type && group.name === name) ?? {}
      return to.includes(streamTypeOf(kind)) ? [newName] : []
    })
  })
  return [...new Set(groups)]
}

/** A section's group filter after a re-import. Groups that were hidden in their former section stay hidden. */
function patternsToday(
  preferences: UserPreferences,
  kind: ContentKind,
  providerId: number,
  moved: MovedGroup[],
): GroupPatterns {
  const follow = (list: keyof GroupPatterns, from: ContentKind) =>
    groupPatternsOf(preferences, from, providerId)[list].flatMap(prefix =>
      prefixesToday(moved, prefix, streamTypeOf(from), streamTypeOf(kind)),
    )
  const exclude = [kind, ...kinds].flatMap(from => follow('exclude', from))
  return { include: [...new Set(follow('include', kind))], exclude: [...new Set(exclude)] }
}

/**
 * Makes a provider the latest one, and keeps the favourites and watched marks of only the 20 providers used most
 * recently. If no provider was known before, this one takes over the favourites and watched marks that were stored
 * without a provider.
 */
export function withLatestProvider(preferences: UserPreferences, providerId: number): UserPreferences {
  const key = String(providerId)
  const known = knownProviders(preferences)
  if (known[0] === key) return preferences
  const recentProviderKeys = [key, ...known.filter(other => other !== key)].slice(0, mostProviders)
  const changed: UserPreferences = { ...preferences, recentProviderKeys }
  for (const [list, byProvider] of Object.entries(personalLists) as [PersonalList, keyof UserPreferences][]) {
    const stored = preferences[byProvider] as ListsByProvider
    const ownerless = known.length ? nothing : preferences[list]
    const entries = stored[key]?.length ? stored[key] : ownerless
    const kept = Object.entries(stored).filter(([provider]) => recentProviderKeys.includes(provider))
    Object.assign(changed, { [list]: entries, [byProvider]: { ...Object.fromEntries(kept), [key]: entries } })
  }
  return changed
}

/** The fields that store group filters by provider id. */
const groupFilters = [
  'liveGroupIncludeFiltersByProvider',
  'liveGroupExcludeFiltersByProvider',
  'moviesGroupIncludeFiltersByProvider',
  'moviesGroupExcludeFiltersByProvider',
  'seriesGroupIncludeFiltersByProvider',
  'seriesGroupExcludeFiltersByProvider',
] as const

/**
 * After a provider was deleted and added again, moves its favourites, watched marks and group filters from its old id
 * to the new one, except where the new one already has some. The provider must be the most recently used one (see
 * `withLatestProvider`).
 */
export function withListsFrom(
  preferences: UserPreferences,
  formerKey: string,
  providerId: number,
): UserPreferences {
  const changed = { ...preferences }
  for (const name of [...Object.values(personalLists), ...groupFilters]) {
    const { [formerKey]: former = [], ...others } = preferences[name]
    const own = others[providerId] ?? []
    const entries = own.length ? own : former.map(entry => addressInList(entry, providerId))
    changed[name] = { ...others, [providerId]: entries }
  }
  for (const [list, byProvider] of Object.entries(personalLists) as [
    PersonalList,
    (typeof personalLists)[PersonalList],
  ][])
    changed[list] = changed[byProvider][providerId]!
  return changed
}

/** A copy without the favourites, watched marks and group filters of a provider. */
export function withoutProvider(preferences: UserPreferences, providerId: number): UserPreferences {
  const key = String(providerId)
  const changed = { ...preferences }
  for (const name of [...Object.values(personalLists), ...groupFilters]) {
    const { [key]: _, ...others } = preferences[name]
    changed[name] = others
  }
  const [latest] = knownProviders(preferences)
  if (latest === key) for (const list of Object.keys(personalLists) as PersonalList[]) changed[list] = nothing
  changed.recentProviderKeys = preferences.recentProviderKeys.filter(other => other !== key)
  return changed
}

/**
 * Ids of the providers used most recently, latest first. Old records don't contain this order: for these, returns the
 * providers that have favourites.
 */
function knownProviders(preferences: UserPreferences): string[] {
  const { recentProviderKeys, favoriteCategoriesByProvider, favoriteStreamIdsByProvider } = preferences
  const candidates = [
    recentProviderKeys,
    Object.keys(favoriteCategoriesByProvider),
    Object.keys(favoriteStreamIdsByProvider),
  ]
  return (candidates.find(keys => keys.length) ?? nothing).slice(0, mostProviders)
}

/** A copy without favourites, favourite groups and watched marks. */
export function withoutPersonalLists(preferences: UserPreferences): UserPreferences {
  const names = ['recentProviderKeys', ...Object.entries(personalLists).flat()]
  return {
    ...preferences,
    ...Object.fromEntries(names.map(name => [name, fields[name as PersonalList](undefined)])),
  }
}

/** The fields that hold the group filters of a section. */
export const groupFilterFields = (kind: ContentKind) =>
  ({
    include: `${kind}GroupIncludeFiltersByProvider`,
    exclude: `${kind}GroupExcludeFiltersByProvider`,
  }) as const

/** The filters that choose which of a provider's groups a section shows. Home screens and genres use them, too. */
export function groupPatternsOf(
  preferences: UserPreferences,
  kind: ContentKind,
  providerId: number | undefined,
): GroupPatterns {
  const { include, exclude } = groupFilterFields(kind)
  const key = String(providerId)
  return { include: preferences[include][key] ?? [], exclude: preferences[exclude][key] ?? [] }
}

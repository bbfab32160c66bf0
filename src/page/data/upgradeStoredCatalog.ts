import { listPreference, numberPreference, type Preferences } from '../../core/preferences'
import type { StreamData } from '../../device/api'
import type { Favorites } from './Favorites'
import type { ProvidersState } from './ProvidersState'

const adultRules = { key: 'adult_classification_v', version: 2 }
const oldMovieGroups = 'movies_favorite_groups'

/** Migrates data stored by older versions. Returns true if stored items changed. */
export async function upgradeStoredCatalog(
  { providers, activeProviderId }: ProvidersState,
  favorites: Favorites,
  preferences: Preferences,
  data: Pick<StreamData, 'reclassifyAdultFlags'>,
): Promise<boolean> {
  const groups = listPreference(preferences, oldMovieGroups)
  if (groups && activeProviderId !== undefined) {
    if (!favorites.groupsOf('movies').length) await favorites.setFavoriteGroups('movies', groups)
    await preferences.remove(oldMovieGroups)
  }

  if ((numberPreference(preferences, adultRules.key) ?? 0) >= adultRules.version) return false
  let changed = 0
  for (const { id } of providers) changed += await data.reclassifyAdultFlags(id)
  await preferences.set(adultRules.key, adultRules.version)
  return changed > 0
}

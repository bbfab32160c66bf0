/*
 * Keeps the favourite genres in the preferences as a list of names and turns them back into genre
 * objects on reading.
 */
import { type Genre, genres } from '../../../core/discovery/genres'
import { listPreference, type Preferences } from '../../../core/preferences'

const entry = 'ia_favorite_genres'

/** The user's favourite genres, in the order in which they were marked. */
export function favoriteGenres(preferences: Preferences): Genre[] {
  // The Set drops repeated names and keeps the first position of each. Names that match no genre
  // disappear in the flatMap.
  const names = new Set(listPreference(preferences, entry))
  return [...names].flatMap(name => genres.find(genre => genre.name === name) ?? [])
}

export function toggleFavoriteGenre(preferences: Preferences, genre: Genre) {
  const favorites = favoriteGenres(preferences)
  const others = favorites.filter(other => other !== genre)
  // If the filter removed nothing, the genre wasn't a favourite yet and goes to the end.
  const changed = others.length < favorites.length ? others : [...favorites, genre]
  void preferences.set(
    entry,
    changed.map(({ name }) => name),
  )
}

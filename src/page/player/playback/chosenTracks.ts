import type { PlaybackLanguages } from '../../../core/player/playback'
import { listPreference, type Preferences } from '../../../core/preferences'
import { titleOfItem } from '../../../core/titles/copies'
import { titleKey } from '../../../core/titles/sameTitle'

const tracksKey = 'telvane.chosen_tracks.v1'
const mostTitles = 100

/**
 * Key for storing the choice. All episodes of a series share it, even in different lists and in lists with one item per
 * episode.
 */
const titleOf = (name: string) => titleKey(titleOfItem({ name }).names[0]!)

/** The stored track choices, newest first: one for each film or series. Empty if they can't be read. */
function keptTracks(preferences: Preferences): [title: string, tracks: PlaybackLanguages][] {
  try {
    return (listPreference(preferences, tracksKey) ?? []).map(entry => JSON.parse(entry))
  } catch {
    return []
  }
}

/** The audio and subtitle tracks last chosen for a film or series. */
export function chosenTracks(preferences: Preferences, name: string): PlaybackLanguages {
  const title = titleOf(name)
  return keptTracks(preferences).find(([kept]) => kept === title)?.[1] ?? {}
}

export function keepChosenTracks(preferences: Preferences, name: string, tracks: PlaybackLanguages) {
  const title = titleOf(name)
  const others = keptTracks(preferences).filter(([kept]) => kept !== title)
  const entries = [[title, tracks], ...others].slice(0, mostTitles)
  return preferences.set(
    tracksKey,
    entries.map(entry => JSON.stringify(entry)),
  )
}

/** Called when the history is cleared, because the choices reveal what was watched. */
export const forgetChosenTracks = (preferences: Preferences) => preferences.remove(tracksKey)

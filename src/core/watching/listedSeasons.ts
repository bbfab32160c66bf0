import type { SeriesEpisode, StreamItem } from '../catalog'
import type { EpisodePlace, Seasons } from '../player/episodes'
import { readName } from '../titles/readName'

/**
 * Reads the seasons of a series from the names in an M3U list, which has a separate item for each episode. An episode's
 * id is its item's address. If an episode has several copies, the one in the chosen item's group is used. Undefined if
 * the chosen item has no episode number.
 */
export function listedSeasons(
  chosen: StreamItem,
  copies: readonly StreamItem[],
): { seasons: Seasons; place: EpisodePlace } | undefined {
  const { season: seasonNumber = 1, episode: number } = readName(chosen.name)
  if (number === undefined) return undefined
  const isBeside = ({ categoryName }: StreamItem) => categoryName === chosen.categoryName
  const seasons: Record<string, SeriesEpisode[]> = {}
  for (const { name, url } of [chosen, ...copies.filter(isBeside), ...copies]) {
    const { season = 1, episode: episodeNumber, episodeText: title = '' } = readName(name)
    seasons[season] ??= []
    const isKnown = seasons[season].some(other => other.episodeNumber === episodeNumber)
    if (episodeNumber === undefined || isKnown) continue
    seasons[season].push({ id: url, title, episodeNumber, containerExtension: '', plot: null })
  }
  for (const episodes of Object.values(seasons)) episodes.sort((a, b) => a.episodeNumber - b.episodeNumber)
  const seasonKey = String(seasonNumber)
  return {
    seasons,
    place: { seasonKey, index: seasons[seasonKey]!.findIndex(({ id }) => id === chosen.url) },
  }
}

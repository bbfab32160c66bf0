import { fileEnding } from '../addresses/fileEnding'
import type { SeriesEpisode, SeriesInfo } from '../catalog'
import { fieldText, isJsonObject, type JsonObject } from '../json'
import { givenName } from './givenName'

/** 0 for anything that isn't a number. */
function readJsonInt(value: unknown): number {
  const number = Math.trunc(Number(fieldText(value) || 0))
  return Number.isFinite(number) ? number : 0
}

/** Parses a server's JSON. Ignores any messages that the server writes around it, and throws if there is no JSON. */
export function decodeSeriesInfo(text: string): unknown {
  const [start, end] = [text.indexOf('{'), text.lastIndexOf('}')]
  return JSON.parse(start >= 0 && start < end ? text.slice(start, end + 1) : text.trim())
}

/**
 * Reads seasons and episodes from an Xtream server's response. Servers send them as an object or a list, and numbers as
 * strings. Episodes without an id can't be played: `onDropped` gets their season and title.
 */
export function readSeriesInfo(
  answer: JsonObject,
  onDropped: (season: string, title: string) => void = () => {},
): SeriesInfo {
  const seasons: SeriesInfo['seasons'] = {}
  const add = (season: number, record: JsonObject) => {
    const id = fieldText(record.id) || fieldText(record.stream_id)
    if (!id) return onDropped(String(season), fieldText(record.title))
    seasons[season] ??= []
    seasons[season].push(episodeOf(id, record))
  }
  const { episodes, info } = answer
  if (Array.isArray(episodes)) {
    // Some servers send a list of seasons, each of them a list of episodes.
    for (const record of episodes.flat().filter(isJsonObject)) add(seasonInList(record), record)
  } else if (isJsonObject(episodes)) {
    for (const [name, season] of Object.entries(episodes)) {
      // If there is a gap in the numbering, a season's episodes arrive as an object, too.
      const records = isJsonObject(season) ? Object.values(season) : Array.isArray(season) ? season : []
      for (const record of records.filter(isJsonObject)) add(seasonInMap(name, record), record)
    }
  }
  // If everything is in season 0, that is the first season, not specials.
  if (seasons[0] && Object.keys(seasons).length === 1) {
    seasons[1] = seasons[0]
    delete seasons[0]
  }
  for (const season of Object.values(seasons)) season.sort((a, b) => a.episodeNumber - b.episodeNumber)
  const about = isJsonObject(info) ? info : {}
  return {
    plot: fieldText(about.plot) || null,
    cover: fieldText(about.cover) || fieldText(about.movie_image) || null,
    seasons,
  }
}

function episodeOf(id: string, record: JsonObject): SeriesEpisode {
  return {
    id,
    title: givenName(fieldText(record.title)) || 'Episodio',
    episodeNumber: readJsonInt(record.episode_num),
    containerExtension: fileEnding(record.container_extension, 'mp4'),
    plot: isJsonObject(record.info) ? fieldText(record.info.plot) || null : null,
  }
}

/**
 * The season in the episode's own record or, without one, the number in its season's name: "2", "Temporada 2", or "0"
 * for specials. Anything without a number belongs to the first season.
 */
function seasonInMap(name: string, record: JsonObject): number {
  const season = readJsonInt(record.season)
  return season > 0 ? season : Number(/\d+/.exec(name)?.[0] ?? 1)
}

function seasonInList({ season, season_num, season_number, info }: JsonObject): number {
  const given = [season, season_num, season_number, isJsonObject(info) ? info.season : null].filter(
    value => fieldText(value) !== '',
  )
  return given.map(readJsonInt).find(Boolean) ?? (given.length > 0 ? 0 : 1)
}

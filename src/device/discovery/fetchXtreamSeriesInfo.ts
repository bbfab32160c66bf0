import { parseXtreamSeriesUrl } from '../../core/addresses/seriesAddress'
import type { SeriesInfo } from '../../core/catalog'
import { isJsonObject } from '../../core/json'
import { log } from '../../core/log'
import { decodeSeriesInfo, readSeriesInfo } from '../../core/titles/seriesInfo'
import { http } from '../platform/http'
import { textOfAnswer } from '../platform/textOfBytes'

const note = (text: string, ...details: unknown[]) => log.debug(`[Series] ${text}`, ...details)

/** Requests a series' seasons from its server; null if there is no usable answer. */
export async function fetchXtreamSeriesInfo(address: string): Promise<SeriesInfo | null> {
  const series = parseXtreamSeriesUrl(address)
  if (!series) {
    note('SeriesService: URL no parseable como Xtream series')
    return null
  }
  // Encodes characters that are harmless in a path, where these values come from, but would change the query.
  const [username, password, seriesId] = [series.username, series.password, series.seriesId].map(value =>
    value.replace(/[+&=;]/g, encodeURIComponent),
  )
  const account = `username=${username}&password=${password}`
  try {
    const response = await http({
      url: `${series.baseUrl}player_api.php?${account}&action=get_series_info&series_id=${seriesId}`,
      headers: { 'User-Agent': 'IPTVSmartersPlayer/4.0 (Linux; Android 12; es_ES)' },
      timeoutMs: 30_000,
      maxBytes: 2 ** 25,
    })
    if (response.status !== 200) {
      response.close()
      note(`SeriesService HTTP ${response.status}`)
      return null
    }
    return infoIn(await textOfAnswer(response))
  } catch (error) {
    note('SeriesService get_series_info:', error)
    return null
  }
}

function infoIn(text: string): SeriesInfo | null {
  let answer: unknown
  try {
    answer = decodeSeriesInfo(text)
  } catch {
    // The parser's own message quotes the response, which may contain a user name and password.
    note('SeriesService JSON get_series_info: the response is not JSON')
    return null
  }
  if (!isJsonObject(answer)) return null
  const info = readSeriesInfo(answer, (season, title) =>
    note(`SeriesService: Episodio sin ID en temporada ${season}: ${title}`),
  )
  logSeasons(answer.episodes, info)
  return info
}

/** Logs how the seasons were sent, which helps with servers that use a format not seen before. */
function logSeasons(episodes: unknown, { seasons }: SeriesInfo) {
  const type = Array.isArray(episodes) ? 'List' : isJsonObject(episodes) ? 'Map' : typeof episodes
  const names = Object.keys(seasons)
  const counts = names.map(name => `${name}: ${seasons[name]!.length}`).join(', ')
  note(
    `get_series_info: episodios tipo=${type}, claves temporadas=[${names.join(', ')}], ` +
      `total episodios por temporada: {${counts}}`,
  )
  if (episodes == null || names.length > 0) return
  if (type !== 'List' && type !== 'Map') note(`SeriesService: episodes no es Map ni List (${type})`)
  note('ADVERTENCIA: rawEpisodes no es null pero out está vacío. Posible problema en procesamiento.')
}

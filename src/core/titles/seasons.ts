import type { SeriesEpisode } from '../catalog'
import { readName } from './readName'
import { titleKey } from './sameTitle'

const wholeNumber = /^[-+]?\d+$/
const specials = 'Especiales'
const numberIn = (key: string) => Number(key.replace(/\D/g, ''))

/** Whether a season consists of specials: its key is 0 or has no number, as in "Especiales". */
export const isSpecials = (seasonKey: string): boolean => numberIn(seasonKey) === 0

/** Sorts seasons by number, "Temporada 10" after "Temporada 2"; specials come last. */
export function sortedSeasonKeys(seasons: object): string[] {
  return Object.keys(seasons).sort(
    (a, b) => Number(isSpecials(a)) - Number(isSpecials(b)) || numberIn(a) - numberIn(b),
  )
}

export const seasonCountText = (count: number) => `${count} ${count === 1 ? 'temporada' : 'temporadas'}`

/** "T2" for season "2" or "02", "Especiales" for "0", otherwise the season's name. */
export function seasonChipLabel(key: string): string {
  const label = key.trim()
  if (/^0+$/.test(label)) return specials
  return wholeNumber.test(label) ? `T${Number(label)}` : label || '—'
}

/** A season's full name, whatever its server calls it: "Temporada 3" for "3", "S03" or "season 3". */
export function seasonLabel(key: string): string {
  const label = key.trim()
  const number = wholeNumber.test(label) ? label : /^(?:temporada|season|t|s)\s*0*(\d+)$/i.exec(label)?.[1]
  if (number) return Number(number) === 0 ? specials : `Temporada ${Number(number)}`
  const words = label.replace(/[_\s-]+/g, ' ').trim()
  if (wholeNumber.test(words)) return `Temporada ${Number(words)}`
  return words || 'Sin temporada'
}

/** "T2 E5", "Especiales E1". If the server gives an episode no number, its position in the season counts. */
export function episodeLabel(seasonKey: string, episode: SeriesEpisode, index: number): string {
  const label = seasonKey.trim()
  const season = isSpecials(label) && label ? seasonChipLabel(label) : `T${Number(label) || label || '?'}`
  return `${season} E${shownEpisodeNumber(episode, index)}`
}

export const shownEpisodeNumber = ({ episodeNumber }: SeriesEpisode, index: number): number =>
  episodeNumber >= 1 ? episodeNumber : index + 1

/** An episode's own title, or else its number. */
export function cleanEpisodeTitle(rawTitle: string, episodeNumber: number, seriesName: string): string {
  const title = ownEpisodeTitle({ title: rawTitle, episodeNumber }, seriesName)
  return title || (episodeNumber > 0 ? `Episodio ${String(episodeNumber).padStart(2, '0')}` : 'Episodio')
}

/** An episode's title without the series, season and number that servers put in front of it; may be empty. */
export function ownEpisodeTitle(
  { title: given, episodeNumber }: Pick<SeriesEpisode, 'title' | 'episodeNumber'>,
  seriesName: string,
): string {
  let title = given.trim()
  const series = seriesName.trim()
  const afterSeries = title.slice(series.length)
  const isInFront = series && title.toLowerCase().startsWith(series.toLowerCase())
  // "Casablanca" doesn't begin with the series "Casa".
  if (isInFront && !/^[\p{L}\p{N}]/u.test(afterSeries)) {
    title = afterSeries.trim().replace(/^[-–—|:·]+\s*/, '')
  }
  // The series' name may contain other labels and years than its episodes' titles, so compare without these.
  const [, front] = /^(.+?)[\s\-–—|:·]+(?:[Ss]\d{1,4}\s*[Ee]|\d{1,2}[xX])\d{1,4}/.exec(title) ?? []
  if (front && titleKey(readName(front).title) === titleKey(readName(series).title)) {
    title = title.slice(front.length).replace(/^[\s\-–—|:·]+/, '')
  }
  title = title
    .replace(/^[Ss]\d{1,4}\s*[Ee]\d{1,4}\s*[-–—|:·]?\s*/, '')
    .replace(/^\d{1,2}\s*[xX]\d{1,4}\s*[-–—|:·]?\s*/, '')
  if (episodeNumber > 0) {
    title = title
      .replace(new RegExp(`^[Ee]p(?:isod(?:io)?)?\\s*0*${episodeNumber}(?!\\d)\\s*[-–—|:·.]?\\s*`), '')
      .replace(new RegExp(`^0*${episodeNumber}\\s*[-–—|:·.]\\s*`), '')
  }
  return title.trim()
}

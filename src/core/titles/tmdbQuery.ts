import { additionalInfo, type StreamItem } from '../catalog'
import { cleanMovieTitle, cleanSeriesTitle, collapseBlanks } from './clean'
import { wordOverlap } from './match'

type Item = Pick<StreamItem, 'name' | 'additionalInfoJson'>

/** What to ask the metadata service for. */
export interface TmdbTitle {
  title: string
  year?: number
  /** There may be a label in front: only a title that has it, too, is meant. */
  isWhole?: boolean
}

// "ES HD - ", "MX: "; then "4K - NF - ", "Netflix | ".
const labels = [
  /^\s*[A-Z]{2,5}(?:\s+(?:HD|FHD|4K|UHD|SD))?\s*[-:|]\s*/i,
  /^\s*(?:\d?K\s*[-–—]\s*)?(?:NF|AMZ|HTB|DP|HBO|MAX|DSN|NETFLIX)\s*[-–—:|]\s*/i,
]

// In this order: what one leaves may be the next one's.
const noise: [RegExp, string][] = [
  [
    /[([]\s*(?:ES|EN|FR|DE|IT|PT|LAT|LATAM|CAST|SUB|DUB|ESP|MX|ARG|COL|CHI|US|UK|GB|AU|KW|USA)\s*[)\]]/gi,
    ' ',
  ],
  [/\bS\d{1,2}\s*E\d{1,3}\b|\b\d{1,2}X\d{1,3}\b/gi, ' '],
  [/\b(?:T|S|Season|Temporada|Cap(?:itulo)?|Ep(?:isodio)?|Capitulo)\.?\s*\d{1,3}\b/gi, ' '],
  [
    /\b(?:4K|UHD|FHD|FullHD|Full\.?HD|1080[pi]|720[pi]|480[pi]|360[pi]|2160[pi]|HEVC|x265|x264|H\.?264|H\.?265|AVC|HVEC|HDR|HDR10|REMUX|BluRay|BRRip|WEBRip|WEB-DL|WEBRIP|HDTV|DVDRip|DVD|CAM|TS)\b/gi,
    ' ',
  ],
  [/(?<![A-Z])[HS]D(?![A-Z])/gi, ' '],
  [/\.\s*(?:mkv|mp4|avi|ts|m3u8|mpg|mpeg)\b/gi, ' '],
  [/[([]\s*(?:19|20)\d{2}\s*[)\]]/g, ' '],
  [
    /\b(?:Dual|Castellano|Spanish|Latino|Subtitulado|Subs?|Doblado|Multi|Multiaudio|Vose|VoSeEs|Audio\.?Latino|Audio\.?Esp)\b/gi,
    ' ',
  ],
  [/^\s*[-–—|:]+\s*|\s*[-–—|:]+\s*$/g, ''],
  [/\[\s*[^\]]{0,6}\s*\]/g, ' '],
  [/\(\s*\)/g, ' '],
]

/** A catalog title as the metadata service would write it: no labels, languages, seasons, qualities or years. */
export function cleanTitleForTmdbSearch(title: string): string {
  return cleanTitle(title, () => true)
}

/** "Mars: Final Days" may be all title: providers write their labels in capitals. */
function wholeTitle(title: string): string {
  return cleanTitle(title, label => !/\p{Ll}/u.test(label) || /netflix/i.test(label))
}

function cleanTitle(title: string, isLabel: (found: string) => boolean): string {
  let rest = collapseBlanks(title)
  for (const label of labels) rest = withoutLabels(rest, label, isLabel)
  for (const [pattern, replacement] of noise) rest = rest.replace(pattern, replacement)
  return collapseBlanks(rest) || title.trim()
}

/** Up to three in a row. A title that is nothing but a label keeps it. */
function withoutLabels(title: string, label: RegExp, isLabel: (found: string) => boolean): string {
  let rest = title
  for (let round = 0; round < 3; round++) {
    rest = rest.replace(label, found => (isLabel(found) ? '' : found)).trim() || rest
  }
  return rest
}

const folded: Record<string, string> = { á: 'a', é: 'e', í: 'i', ó: 'o', ú: 'u', ü: 'u', ñ: 'n' }

/** The form in which titles are compared with those of the metadata service. */
export function normalizeForTmdb(text: string): string {
  return collapseBlanks(
    text
      .toLowerCase()
      .replace(/[áéíóúüñ]/g, letter => folded[letter]!)
      .replace(/[^a-z0-9\s]/g, ' '),
  )
}

export function tmdbWordSimilarity(a: string, b: string): number {
  const wordsOf = (text: string) => normalizeForTmdb(text).split(' ').filter(Boolean)
  return wordOverlap(wordsOf(a), wordsOf(b))
}

export function yearInTitle(title: string): number | undefined {
  const year = /\b(?:19|20)\d{2}\b/.exec(title)?.[0]
  return year ? Number(year) : undefined
}

/** "Northern Lights: The Return" is also looked for as "Northern Lights". */
export function stripTitleSubtitle(title: string): string {
  return beforeSubtitle(title, [': ', ' - ', ' – ', ' | '])
}

export function seriesTitleWithoutSubtitle(title: string): string {
  return beforeSubtitle(title, [': ', ' - ', ' – '])
}

function beforeSubtitle(title: string, separators: string[]): string {
  const position = separators.map(separator => title.indexOf(separator)).find(index => index > 4)
  return position === undefined ? title : title.slice(0, position).trim()
}

/** The titles to look for one after another, the most exact first. */
export function tmdbTitleCandidates(item: Item): TmdbTitle[] {
  const candidates = new Candidates()
  for (const raw of rawTitles(item)) {
    const year = yearInTitle(raw)
    const title = cleanTitleForTmdbSearch(raw)
    const whole = wholeTitle(raw)
    if (whole !== title) candidates.add(whole, year, true)
    for (const form of new Set([title, stripTitleSubtitle(title)])) {
      candidates.add(form, year)
      candidates.add(form)
    }
  }
  return candidates.titles
}

/** The same for a series, whose name often comes with its season. */
export function tmdbSeriesCandidates(item: Item): TmdbTitle[] {
  const candidates = new Candidates()
  const year = yearInTitle(item.name)
  const whole = wholeTitle(item.name)
  const title = cleanTitleForTmdbSearch(cleanSeriesTitle(item.name))
  if (whole !== title) candidates.add(whole, year, true)
  candidates.add(title, year)
  const base = tmdbTitleAndYear(item)
  candidates.add(base.title, base.year ?? year)
  const short = seriesTitleWithoutSubtitle(whole)
  if (short.length > 3) candidates.add(short, year)
  return candidates.titles
}

class Candidates {
  readonly #titles = new Map<string, TmdbTitle>()

  get titles() {
    return [...this.#titles.values()]
  }

  add(title: string, year?: number, isWhole?: boolean) {
    const key = `${title.toLowerCase()}|${year ?? ''}|${isWhole ?? ''}`
    if (title.length < 2 || this.#titles.has(key)) return
    this.#titles.set(key, { title, ...(year && { year }), ...(isWhole && { isWhole }) })
  }
}

function rawTitles(item: Item): string[] {
  const extras = additionalInfo(item)
  return [extras?.tmdb_title, extras?.title, item.name].map(title => title?.trim() ?? '').filter(Boolean)
}

/** Title and year of a series, for a look-up that searches by both. */
export function tmdbTitleAndYear(item: Item): TmdbTitle {
  const base = rawTitles(item).map(cleanMovieTitle).find(Boolean) ?? item.name
  const inBrackets = /\((\d{4})\)/.exec(base)
  if (inBrackets) return { title: base.replace(/\(\d{4}\)/g, '').trim(), year: Number(inBrackets[1]) }
  const last = [...base.matchAll(/\b(?:19|20)\d{2}\b/g)].at(-1)
  const title = base.slice(0, last?.index).trim()
  return last && title.length >= 4 ? { title, year: Number(last[0]) } : { title: base }
}

import { collapseBlanks } from './clean'
import { givenName } from './givenName'
import { areLabels, isCapitalLabel, isSureLabel } from './nameLabels'

/** What the name of a film or series says. */
export interface NameReading {
  /** Without anything that providers add around it. */
  title: string
  year?: number
  /** The title with the number at its end, if that may be part of it: "Verano 1993". */
  titleWithYear?: string
  season?: number
  episode?: number
  /** The episode's number as written in the name, followed by its title if there is one: "S01 E02 - Piloto". */
  episodeText?: string
  /** Qualities, languages, platforms: "4K", "ES", "NF". */
  labels: string[]
}

type Found = Omit<NameReading, 'title'>

/** Years up to 2035. Later numbers belong to titles: "Blade Runner 2049". */
const year = String.raw`(19\d{2}|20[0-2]\d|203[0-5])`
const wholeYear = new RegExp(String.raw`^\s*${year}\s*(?:[-–]\s*(?:\d{4})?\s*)?$`)
const yearInBrackets = new RegExp(String.raw`\s*[([]\s*${year}\s*[)\]]\s*`)
const yearAtEnd = new RegExp(String.raw`(?:^|[\s([])${year}[)\]]?$`)

const separators = String.raw`[\s\-–—|:~·,]+`
const outerSeparators = new RegExp(`^${separators}|${separators}$`, 'g')
const lastSeparators = new RegExp(`${separators}$`)

/** Reads a name as providers write it: "4K-ES - Dune (2021)", "Dune.2021.1080p.BluRay.x264", "|ES| Dark S01 E02". */
export function readName(name: string): NameReading {
  const given = givenName(name)
  const found: Found = { labels: [] }
  let rest = withoutLabelsInFront(withoutFileMarks(given), found)
  if (numberMarks.test(rest)) rest = withoutRelease(withoutEpisode(rest, found), found)
  rest = withoutYearInside(withoutLabelsBehind(rest, found), found)
  const title = collapseBlanks(rest.replace(outerSeparators, '')) || rest.trim() || given
  return { title, ...found }
}

/** A quick check for marks that contain numbers or name a release, before the slower search for each kind. */
const numberMarks =
  /[ST]\d|\dX\d|\d[PI]\b|MICRO|\d[ªº]|TEMP|SEASON|SAISON|BLU|RIP|WEB|HDTV|REMUX|HEVC|[XH][. ]?26/i

/** A quick check that rules out most names without an episode number. */
const mayHaveEpisode = /[ST]\d+[\W_]*[EC]|\dX\d|TEMP|SEASON|SAISON|EP?\d/i

/** Whether a name has an episode number. Much quicker than `readName` for names that have none. */
export const isEpisodeName = (name: string): boolean =>
  mayHaveEpisode.test(name) && readName(name).episode !== undefined

const fileEnding = /\.(?:mkv|mp4|avi|ts|m3u8|mpe?g|m4v|mov|wmv|flv|webm)$/i
/** Dots to replace with spaces. Those in "S.W.A.T." stay. */
const dotsForBlanks = /(?<!(?:^|[^\p{L}\p{N}])\p{L})\.(?=.)|\.(?=\p{L}{2}|\d)/gu

/** Labels of two words. */
const longLabels = /\b(?:(full)[ -]?hd|dolby[ -]?vision)\b/gi

function withoutFileMarks(name: string): string {
  const text = collapseBlanks(name)
    .normalize('NFC')
    .replace(fileEnding, '')
    .replaceAll('_', ' ')
    .replace(/\{(\w{2,4})\}/g, '[$1]')
    // Some names contain similar characters instead of bars: "┃ES┃ Dune".
    .replace(/[│┃║█-▐❘-❚∣¦｜￨]/g, '|')
    .replace(longLabels, (_, full) => (full ? 'FHD' : 'DV'))
    // Removes empty brackets: "Dune ()" has lost its year.
    .replace(/[([]\s*[)\]]/g, '')
    .trim()
  // "22.11.63" is a title, not a file name.
  const isFile = !text.includes(' ') && /\p{L}/u.test(text)
  return isFile ? text.replace(dotsForBlanks, ' ') : text
}

const signsInFront = /^[\p{So}\p{Cf}\s•►»]+(?=.)/u
/** A quick check that rules out most names without a label in front. Reading a label is much slower. */
const mayHaveLabelInFront = /^(?:\W|.{0,20}(?:[|:•●★➤»›]|[-–—]\s|\s[-–—])|4K|[UF]?HD)/
const labelInFront =
  /^\s*(?:\|([^|]{1,20})\||\[([^\]]{1,20})\]|\(([^)]{1,20})\)|([^|]{1,20}?)\s*\||([\p{L}\p{N}+ /-]{1,20}?)(?::|\s+[-–—](?=\s)|[-–—]\s|\s[-–—]|\s*[•●★➤»›]\s))\s*(?=\S)/u
const qualityInFront = /^(4K|UHD|FHD|HD)\s+(?=\S)/

function withoutLabelsInFront(text: string, found: Found): string {
  if (!mayHaveLabelInFront.test(text)) return text
  let rest = text.replace(signsInFront, '')
  for (;;) {
    const [front, bars, square, round, beforeBar, beforeSign] =
      labelInFront.exec(rest) ?? qualityInFront.exec(rest) ?? []
    if (front === undefined) return rest
    const label = (bars ?? square ?? round ?? beforeBar ?? beforeSign ?? front).trim()
    const after = rest.slice(front.length)
    const inBrackets = wholeYear.exec(square ?? round ?? '')
    if (inBrackets) found.year ??= Number(inBrackets[1])
    // Any two capitals in brackets, or two to four next to a bar, count as a label, because they may be a rare country
    // code. "[REC]" and "IT: Capítulo dos" are titles.
    else if (
      beforeSign ? !isLabelBeforeSign(label, front, after) : !isLabelSetApart(label, !!square || !!round)
    )
      return rest
    else found.labels.push(label)
    rest = after
  }
}

const isLabelSetApart = (label: string, inBrackets: boolean) =>
  areLabels(label.toUpperCase()) || (inBrackets ? /^\p{Lu}{2}$/u : /^\p{Lu}{2,4}$/u).test(label)

/**
 * What follows "IT - " if the film is called "It": "IT - Capítulo 2", "IT - 2017". But "IT - 1917 (2019)" is "1917" in
 * Italian.
 */
const afterTheTitleIt = /^(?:cap[ií]tulo|chapter|(?:19|20)\d{2}(?!\s*[(\d]))/i

const isLabelBeforeSign = (label: string, front: string, after: string) =>
  areLabels(label) && !(label === 'IT' && (front.includes(':') || afterTheTitleIt.test(after)))

const openBracket = /[([](?=[^)\]]*$)/

const episodeMarks = [
  /\b[ST](\d{1,2})[\s.,:·-]*(?:EP?|C(?:ap(?:[ií]tulo)?)?)\.?\s?(\d{1,4})(?:-(?:EP?)?\d{1,4})?\b/i,
  /\b(\d{1,2})X(\d{2,4})\b/i,
  /\b(?:temporada|season|saison|temp\.?)\s*(\d{1,2})\b(?:[\s\-–|:,]*(?:ep?|[eé]pisodi?[oe]|cap|cap[ií]tulo)\.?\s*(\d{1,4})\b)?/i,
  /\b(\d{1,2})[ªº]\s*temporada\b/i,
]

function withoutEpisode(text: string, found: Found): string {
  for (const mark of episodeMarks) {
    const match = mark.exec(text)
    // The number may be in brackets: "Dark (S01E02)".
    const before = match && text.slice(0, match.index).replace(openBracket, '').replace(lastSeparators, '')
    if (!before) continue
    found.season = Number(match[1])
    if (match[2]) found.episode = Number(match[2])
    const after = text.slice(match.index + match[0].length).replace(/^[)\]]/, '')
    const own = episodeTitle(after, found)
    found.episodeText = own ? `${match[0]} - ${own}` : match[0]
    return before
  }
  return text
}

/** The episode's title in the text after its number; empty if there are only labels. */
function episodeTitle(text: string, found: Found): string {
  const year = yearInBrackets.exec(text)
  if (year) found.year ??= Number(year[1])
  const own: Found = { labels: [] }
  const rest = withoutLabelsBehind(withoutRelease(text.replace(yearInBrackets, ' '), own), own)
  const title = rest.replace(outerSeparators, '')
  const inside = title.replace(/^[([]|[)\]]$/g, '')
  const isLabel = isLabelInBrackets(inside)
  found.labels.push(...(isLabel ? [inside] : []), ...own.labels)
  return isLabel || !/\p{L}/u.test(title) ? '' : title
}

const releaseTag =
  /[\s([](?:\d{3,4}[pi]|micro-?hd|blu-?ray(?:-?rip)?|bdrip|brrip|dvdrip|web-?rip|web-?dl|hdtv|hdrip|remux|hevc|[xh][. ]?26[45])(?![\p{L}\p{N}])/iu

/** Releases are named "Dune 2021 1080p BluRay DDP5.1 x264-GROUP": nothing after the first tag belongs to the title. */
function withoutRelease(text: string, found: Found): string {
  const start = text.search(releaseTag)
  if (start <= 0) return text
  // "Dune (2021 1080p)" is read like "Dune - 2021 - 1080p".
  const before = text
    .slice(0, start)
    .replace(openBracket, ' - ')
    .replace(/[\s–—-]+$/, '')
  return withoutTail(text.slice(start), before, found)
}

function withoutTail(tail: string, before: string, found: Found): string {
  const inTail = yearInBrackets.exec(tail)
  if (inTail) found.year ??= Number(inTail[1])
  found.labels.push(...tail.split(/[\s()[\]|]+/).filter(isSureLabel))
  return before
}

const loneSeason = /^[ST](\d{1,2})$/i
const loneEpisode = /^EP?(\d{1,4})$/i
const openings: Record<string, '(' | '[' | '|' | undefined> = { ')': '(', ']': '[', '|': '|' }

function withoutLabelsBehind(text: string, found: Found): string {
  let rest = text.trim()
  const inFront = found.labels.length
  for (;;) {
    const opening = openings[rest.at(-1)!]
    const start = rest.lastIndexOf(opening ?? ' ', rest.length - 2)
    const beforeAll = rest.slice(0, Math.max(0, start)).trimEnd()
    const before = beforeAll.replace(lastSeparators, '')
    if (!before) return rest
    const last = rest.slice(start + 1, opening && -1).trim()
    const isApart = !!opening || before !== beforeAll
    // "Argentina, 1985" and "Espacio: 1999" are titles, "Dune - 2021" is not.
    const mayBeTitle = !opening && (!isApart || /[:,]$/.test(beforeAll))
    if (!readYear(last, rest, { mayBeTitle, inBrackets: !!opening }, found) && !readNumber(last, found)) {
      const isLabel = opening
        ? isLabelInBrackets(last)
        : isLabelAtEnd(last, before, isApart) || (!!found.year && last === '3D')
      if (!isLabel) return rest
      // A year after a label isn't part of the title: "Dune HD 2021".
      delete found.titleWithYear
      found.labels.splice(inFront, 0, last)
    }
    rest = before
  }
}

function readYear(
  last: string,
  rest: string,
  { mayBeTitle, inBrackets }: { mayBeTitle: boolean; inBrackets: boolean },
  found: Found,
): boolean {
  const read = Number(wholeYear.exec(last)?.[1])
  // "Wonder Woman 1984 (2020)": here, 1984 belongs to the title.
  if (!read || (!inBrackets && found.year && found.year !== read)) return false
  if (mayBeTitle) found.titleWithYear = rest
  found.year ??= read
  return true
}

function readNumber(last: string, found: Found): boolean {
  const season = loneSeason.exec(last)?.[1]
  const episode = loneEpisode.exec(last)?.[1]
  if (season) found.season ??= Number(season)
  if (episode) found.episode ??= Number(episode)
  if (season || episode) found.episodeText ??= last
  return !!(season || episode)
}

/** One or two letters in brackets are a provider's mark, or a country. */
const isLabelInBrackets = (text: string) => /^\p{L}{1,2}$/u.test(text) || areLabels(text.toUpperCase())

const isLabelAtEnd = (word: string, before: string, isApart: boolean) =>
  isSureLabel(word) ||
  (isApart && areLabels(word)) ||
  // In "THE LAST OF US", everything is in capitals, so "US" isn't a label.
  (isCapitalLabel(word) && (!/^\P{Ll}*\p{Lu}\P{Ll}*$/u.test(before) || yearAtEnd.test(before)))

/**
 * Removes a year in brackets from inside a name, and the text after it, which describes the copy. Text after a
 * separator stays: "Cosmos (2014) - Parte 2".
 */
function withoutYearInside(text: string, found: Found): string {
  const match = yearInBrackets.exec(text)
  if (!match || match[0].length === text.length) return text
  found.year ??= Number(match[1])
  const [before, after] = [text.slice(0, match.index), text.slice(match.index + match[0].length)]
  if (before && !/^[-–—:|~·,/&]/.test(after)) return before
  return `${before}${/^[:,]/.test(after) ? '' : ' '}${after}`
}

import { qualityLabelPatterns } from './quality'

const foldedLetters = new Map<string, string>()
for (const [base, letters] of Object.entries({
  a: 'áàäâãå',
  e: 'éèëê',
  i: 'íìïî',
  o: 'óòöôõ',
  u: 'úùüû',
  y: 'ýÿ',
  n: 'ñ',
  c: 'ç',
})) {
  for (const letter of letters) {
    foldedLetters.set(letter, base)
    foldedLetters.set(letter.toUpperCase(), base.toUpperCase())
  }
}
const foldable = new RegExp(`[${[...foldedLetters.keys()].join('')}]`, 'g')

/** Letters of the Latin languages without their accents; anything else stays. */
export function foldAccents(text: string): string {
  return text.replace(foldable, letter => foldedLetters.get(letter)!)
}

export function collapseBlanks(text: string): string {
  return text.replace(/\s+/g, ' ').trim()
}

const blankOut = (text: string, patterns: readonly RegExp[]) =>
  patterns.reduce((rest, pattern) => rest.replace(pattern, ' '), text)

/** A channel's name without its quality, so that "La 1 HD" and "La 1" are found alike. */
export function stripQualityTags(name: string): string {
  const rest = blankOut(name, qualityLabelPatterns).replace(/[-–—:|]+/g, ' ')
  return collapseBlanks(rest) || name.trim()
}

const releaseTags =
  /\.(?:mkv|mp4)\b|\b(?:1080p|720p|4K|UHD|x264|x265|Dual|Castellano|Spanish|Multi|bluray|webrip)\b/gi

/** A film's name without release tags, years and separators. */
export function cleanMovieTitle(title: string): string {
  const rest = title
    .replace(releaseTags, ' ')
    .replace(/\(?\d{4}\)?/g, ' ')
    .replace(/[[\]()_.\-–—:|]+/g, ' ')
  return collapseBlanks(rest) || title.trim()
}

const seasonMark = String.raw`(?:[tse]\d|\d{1,2}x\d|temporada\b|season\b)`

// A country or platform in front, as in "ES: " or "Netflix | ". What stands before a season is the title itself.
const leadingLabel = new RegExp(String.raw`^[^:|]{1,24}\s*[:|]\s*(?!\s|${seasonMark})`, 'i')

const seriesMarks = [
  /\((?:serie|series)\)/gi,
  /\[(?:N|A)\]/gi,
  // Season and episode, and all that follows them.
  new RegExp(String.raw`[-~:|]\s*${seasonMark}.*$`, 'gi'),
]

/** A series' name without labels in front and without season and episode. */
export function cleanSeriesTitle(title: string): string {
  let rest = title.trim()
  while (leadingLabel.test(rest)) rest = rest.replace(leadingLabel, '')
  return collapseBlanks(cleanMovieTitle(blankOut(rest, seriesMarks))) || title.trim()
}

/** As texts are compared where neither case nor accents count. */
export const plainText = (text: string): string => foldAccents(text.trim().toLowerCase())

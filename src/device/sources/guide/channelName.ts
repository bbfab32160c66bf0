import { givenName } from '../../../core/titles/givenName'
import { readName } from '../../../core/titles/readName'

/** A channel's name without what lists and guides add to it: "ES | La 1 FHD" and "La1.es" are both "la1" in "es". */
export interface ChannelName {
  key: string
  /** Two letters; empty if no country is named. */
  country: string
}

/** Matches a guide id with a country: "La1.es", "BBCOne.uk@SD". The end of "Realmadrid.tv" isn't a country. */
const guideId = /^(\S+)\.(?!tv\b)([a-z]{2})(?:@\w+)?$/i
/** Superscript letters and digits, as in "La 2 ᴿᴬᵂ" and "DAZN 1 ⁶⁰ᶠᵖˢ". */
const raisedLetters = /[\p{Lm}⁰¹²³⁴-⁹]+/gu
/** Remarks that lists add to a channel's name, such as "(BACKUP)", "[VIP]" or "50fps", and symbols. */
const remarks =
  /[([](?:backup|raw|vip|geo.?blocked|not 24.7)[)\]]|\b(?:raw|(?:25|30|50|60) ?fps|(?:720|1080|2160|3840)p?)\s*$|[*⁺•\p{So}]+/giu
const countryInFront = /^\s*([A-Z]{2,3})\s*[•\p{So}]+/u
const wordInFront = /^[\s|[(]*(\p{L}[\p{L} ]{3,19}?)\s*[|:\])•\p{So}]+\s*(?=\S)/u
const countryLabel = /^[A-Z]{2,3}$/
const qualities = /^[UFHS]*H?D$/

let codes: Map<string, string> | undefined
/** Country codes by lower-case name, in English and Spanish: "spain", "españa". */
function countries() {
  if (codes) return codes
  codes = new Map()
  const letters = [...'ABCDEFGHIJKLMNOPQRSTUVWXYZ']
  for (const language of ['en', 'es']) {
    const names = new Intl.DisplayNames(language, { type: 'region', fallback: 'none' })
    for (const code of letters.flatMap(first => letters.map(second => first + second)))
      codes.set(names.of(code)?.toLowerCase() ?? '', code)
  }
  return codes
}

export function readChannelName(given: string): ChannelName {
  const text = givenName(given).replace(raisedLetters, letters => letters.normalize('NFKC'))
  const [, id, itsCountry] = guideId.exec(text) ?? []
  const { title, titleWithYear, labels } = readName(
    (id ?? text)
      .replace(wordInFront, (front, word: string) => {
        const code = countries().get(word.toLowerCase())
        return code ? `${code} | ` : front
      })
      .replace(countryInFront, '$1 | ')
      .replace(remarks, ' ')
      // Makes "CANAL+" equal to "Canal Plus". Also stops `readName` from reducing "CANAL+ - SPORT" to "SPORT",
      // because it removes platform names in front of film titles.
      .replaceAll('+', 'plus'),
  )
  const label = labels.find(label => countryLabel.test(label) && !qualities.test(label))
  const key = (titleWithYear ?? title)
    .normalize('NFKD')
    .toLowerCase()
    .replace(/[^\p{L}\p{N}]/gu, '')
    // Removes the end of "Antena 3 TV", but only if a name of three characters or more remains.
    .replace(/(?<=...)tv$/, '')
  return { key, country: (itsCountry ?? label ?? '').slice(0, 2).toLowerCase() }
}

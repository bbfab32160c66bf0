import { additionalInfo, type StreamItem } from '../catalog'
import { descriptionFromExtras } from './extras'

/** The fields of a catalog item that can indicate adult content. */
export interface ItemTexts {
  name: string
  categoryName: string
  description?: string | null
}

const adultWords = new Set(
  (
    'adult adults adulto adulta adultos adultas adulte adultes adulti xxx porn porno sextv ' +
    'erotic erotico erotica eroticos eroticas erotici erotiche erotik erotique erotiques ' +
    'xvideos onlyfans nsfw hardcore'
  ).split(' '),
)

// Words that make providers mark items as adult by mistake: a private channel, a radio called "Hot".
const softAdultWords = new Set(['privado', 'hot', 'mayores', 'sex'])

// The number 18 on its own, as in "18+", "CINE+18", "18 +" or "18PLUS", but not in "S01E17+18".
const eighteen = /(^| |(?<!\d)\+|plus)18( |\+(?!\d)|plus|$)/

// An 18 that can't be an age: the time in "18:30h Getafe - Betis", or the episode in "Dark S01 EP 18 HD".
const otherEighteens =
  /(?<!\+)\b18:[0-5]\d(?!\d)|\b(?:ep|cap|capitulo|episodio|episode)[ .]*18\b(?! *(?:\+|plus))/g

const accents = /[áàäâãéèëêíìïîóòöôõúùüûñ]/g
const lettersOver: Record<string, string> = {
  a: 'áàäâã',
  e: 'éèëê',
  i: 'íìïî',
  o: 'óòöôõ',
  u: 'úùüû',
  n: 'ñ',
}
const baseLetter: Record<string, string> = {}
for (const [base, letters] of Object.entries(lettersOver)) {
  for (const letter of letters) baseLetter[letter] = base
}

// A word such as "𝐗𝐗𝐗", even with accents, or a raised "+18". Doesn't include the "ᴴᴰ" in "𝐗𝐗𝐗ᴴᴰ".
const decorativeWord = /(?:[\u{1d400}-\u{1d7ff}⁺¹⁸]|[\u0300-\u036f])+/gu

// A quick check before a name is split into words: most names in a large list contain none of these. "\ud835" is the
// first half of each decorative letter.
const adultSigns = '18|¹⁸|🔞|\ud835|adult|xxx|porn|sextv|eroti|xvideos|onlyfans|nsfw|hardcore'
const anyAdultSign = new RegExp(
  adultSigns.replace(/[aeioun]/g, base => `[${base}${lettersOver[base]}]`),
  'i',
)

/** Lower-case words of a to z, digits and plus signs, separated by single spaces. */
function normalizeForAdultCheck(text: string): string {
  return text
    .toLowerCase()
    .replaceAll('🔞', ' 18 ')
    .replace(accents, letter => baseLetter[letter]!)
    .replace(otherEighteens, ' ')
    .replace(/[^a-z0-9+]+/g, ' ')
    .trim()
}

function isAdultText(normalized: string): boolean {
  // Also finds the words in "XXX18" and "ADULTOS+".
  return eighteen.test(normalized) || normalized.split(/[^a-z]+/).some(word => adultWords.has(word))
}

const textsOf = ({ categoryName, name, description }: ItemTexts) => [categoryName, name, description ?? '']

const withPlainLetters = (text: string, gap: string) =>
  text.replace(decorativeWord, word => gap + word.normalize('NFKC') + gap)

/** Judges an item by its name, group and description alone, because many providers don't mark adult content. */
export function isAdultByText(texts: ItemTexts): boolean {
  return textsOf(texts).some(text => {
    if (!anyAdultSign.test(text)) return false
    // A decorative word may end at an ordinary letter, as in "𝐗𝐗𝐗HD", or contain one, as in "𝐄𝐑Ó𝐓𝐈𝐂𝐎".
    const forms = new Set([' ', ''].map(gap => withPlainLetters(text, gap)))
    return [...forms].some(form => isAdultText(normalizeForAdultCheck(form)))
  })
}

export function hasSoftAdultWord(texts: ItemTexts): boolean {
  return textsOf(texts).some(text =>
    normalizeForAdultCheck(text)
      .split(' ')
      .some(word => softAdultWords.has(word)),
  )
}

/** How an import marks an item: adult if the provider or the item's own fields say so. */
export function isAdultByFlagOrText(flagged: boolean, texts: ItemTexts): boolean {
  return flagged || isAdultByText(texts)
}

/**
 * The verdict on a catalog item. A provider's mark alone doesn't count if the item's texts contain one of the
 * `softAdultWords`, which probably caused the mark.
 */
export function isAdultByFlagAndText(flagged: boolean, texts: ItemTexts): boolean {
  return isAdultByText(texts) || (flagged && !hasSoftAdultWord(texts))
}

/** Whether an item counts as adult, and is therefore protected while the parental lock is on. */
export function isAdultItem(
  item: Pick<
    StreamItem,
    'name' | 'categoryName' | 'isAdultContent' | 'isAdultVerdict' | 'additionalInfoJson'
  >,
): boolean {
  if (item.isAdultVerdict !== undefined) return item.isAdultVerdict
  return isAdultByFlagAndText(item.isAdultContent, {
    name: item.name,
    categoryName: item.categoryName,
    description: descriptionFromExtras(additionalInfo(item)),
  })
}

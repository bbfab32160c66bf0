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

/**
 * Removes the accents common in Western Europe, as in "ñ" and "é". Anything else stays, such as "š", "ß" and accents
 * stored as separate characters.
 */
export function foldAccents(text: string): string {
  return text.replace(foldable, letter => foldedLetters.get(letter)!)
}

export function collapseBlanks(text: string): string {
  // Most names can be returned as they are.
  return (/\s\s|[^\S ]/.test(text) ? text.replace(/\s+/g, ' ') : text).trim()
}

/** A channel's name without its quality, so that "La 1 HD" and "La 1" count as the same channel. */
export function stripQualityTags(name: string): string {
  const rest = qualityLabelPatterns.reduce((text, label) => text.replace(label, ' '), name)
  return collapseBlanks(rest.replace(/[-–—:|]+/g, ' ')) || name.trim()
}

/** The string in lower case and without accents, for comparisons. */
export const plainText = (text: string): string => foldAccents(text.trim().toLowerCase())

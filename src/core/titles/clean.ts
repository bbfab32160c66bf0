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
  // Most texts need no new one.
  return (/\s\s|[^\S ]/.test(text) ? text.replace(/\s+/g, ' ') : text).trim()
}

/** A channel's name without its quality, so that "La 1 HD" and "La 1" are found alike. */
export function stripQualityTags(name: string): string {
  const rest = qualityLabelPatterns.reduce((text, label) => text.replace(label, ' '), name)
  return collapseBlanks(rest.replace(/[-–—:|]+/g, ' ')) || name.trim()
}

/** As texts are compared where neither case nor accents count. */
export const plainText = (text: string): string => foldAccents(text.trim().toLowerCase())

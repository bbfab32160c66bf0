import type { NameReading } from './readName'

/** A title as somebody knows it who asks for it. */
export interface KnownTitle {
  /** In the viewer's language, in its own. */
  names: readonly string[]
  year?: number
}

const numberWords = [
  'i uno one primera primero first',
  'ii dos two segunda segundo second',
  'iii tres three tercera tercero third',
  'iv cuatro four cuarta fourth',
  'v cinco five quinta fifth',
  'vi seis six sexta sixth',
  'vii siete seven septima seventh',
  'viii ocho eight octava eighth',
  'ix nueve nine novena ninth',
  'x diez ten decima tenth',
  'xi once eleven',
  'xii doce twelve',
  'xiii trece thirteen',
]
const numbers = new Map(
  numberWords.flatMap((words, i) => words.split(' ').map(word => [word, String(i + 1)] as const)),
)
const partWords = new Set('parte part volumen volume vol capitulo chapter episodio episode'.split(' '))
const ands = new Set(['y', 'and'])
const quietWords = new Set([...'el la los las un una the a an'.split(' '), ...ands, ...partWords])

/** Letters that no accent makes. */
const letters: Record<string, string> = {
  æ: 'ae',
  œ: 'oe',
  ø: 'o',
  ß: 'ss',
  ł: 'l',
  đ: 'd',
  ð: 'd',
  þ: 'th',
  ı: 'i',
}
const initials = /(?<![\p{L}\p{N}])\p{L}(?:[.*·]\p{L}(?![\p{L}\p{N}]))+/gu

function wordsOf(text: string): readonly string[] {
  const lower = text.toLowerCase()
  // "E.T.", "M*A*S*H"
  const plain = /[.*·]/.test(lower) ? lower.replace(initials, word => word.replace(/[.*·]/g, '')) : lower
  const isPlain = /^[\0-\x7f]*$/.test(plain)
  return (isPlain ? plain.match(/\d+|[a-z]+/g) : withoutAccents(plain).match(/\p{N}+|[\p{L}\p{M}]+/gu)) ?? []
}

function withoutAccents(text: string): string {
  return text
    .replace(/[™®©]/g, '')
    .normalize('NFKD')
    .replace(/[\u0300-\u036f]/g, '')
    .replace(/[æœøßłđðþı]/g, letter => letters[letter]!)
    .normalize('NFC')
}

/** The words that tell one title from another: no articles, no "parte", numbers as digits, the first part without its. */
function tellingWords(text: string): readonly string[] {
  const words = wordsOf(text)
  const telling = words.flatMap((word, i) => {
    const [before = '', after = ''] = [words[i - 1], words[i + 1]]
    if (quietWords.has(word) && (after || word.length > 1)) return []
    // "V de Vendetta" and "X" are no numbers.
    const number = ((before || word.length > 1) && numbers.get(word)) || word
    return number === '1' && isFirstPart(before, word, after) ? [] : [number]
  })
  return telling.length ? telling : words
}

/** "Rocky I", "Kill Bill: Volumen uno"; not "Rogue One" or "The King and I". */
const isFirstPart = (before: string, word: string, after: string) =>
  !!before &&
  (partWords.has(before) || partWords.has(after) || (!after && word.length === 1 && !ands.has(before)))

/** What titles that mean the same have in common: "El Padrino: Parte II" and "EL PADRINO 2" are "padrino2". */
export const titleKey = (title: string): string => tellingWords(title).join('') || title.trim().toLowerCase()

const betweenNames = /\s*[:()[\]|/]\s*|\s+[-–—]\s+/

/** "Alien: el octavo pasajero" is also known by either half. A number alone names nothing. */
function partKeys(title: string): string[] {
  const parts = title.split(betweenNames).filter(part => /\p{L}/u.test(part))
  return parts.length > 1 ? parts.map(titleKey).filter(key => /[^\d]/.test(key)) : []
}

const numbersIn = (key: string) => key.match(/\d+/g)?.join() ?? ''

/** Under which keys a name is found. Whoever means the same title has at least one of them. */
export function titleKeys({ title, titleWithYear, year }: NameReading): string[] {
  const keys = [titleKey(title)]
  if (titleWithYear) keys.push(titleKey(titleWithYear))
  if (year) keys.push(...partKeys(title))
  return [...new Set(keys)]
}

/** How sure it is that a name means a title: 0 is another one, 4 the same of the same year. */
export type TitleAgreement = 0 | 1 | 2 | 3 | 4

/** Films and series never mean each other: compare only within one kind. */
export function titleAgreement(name: NameReading, known: KnownTitle): TitleAgreement {
  const { title, titleWithYear, year } = name
  const whole = titleWithYear ? agreement({ names: [titleWithYear] }, known) : 0
  const short = agreement({ names: [title], year }, known)
  // "Verano 1993" is hardly "Verano" for who knows no year.
  return Math.max(whole, short === 2 && titleWithYear ? 1 : short) as TitleAgreement
}

function agreement(a: KnownTitle, b: KnownTitle): TitleAgreement {
  const distance = a.year && b.year ? Math.abs(a.year - b.year) : undefined
  if (distance !== undefined && distance > 1) return 0
  const pairs = a.names.flatMap(one => b.names.map(other => [one, other] as const))
  if (pairs.some(([one, other]) => titleKey(one) === titleKey(other)))
    return distance === undefined ? 2 : distance ? 3 : 4
  return distance === 0 &&
    pairs.some(([one, other]) => hasSecondName(one, other) || hasSecondName(other, one))
    ? 4
    : 0
}

/** A subtitle, or the title in another language. "Kill Bill: Vol. 2" is no longer form of "Kill Bill". */
function hasSecondName(longer: string, shorter: string): boolean {
  const key = titleKey(shorter)
  return numbersIn(titleKey(longer)) === numbersIn(key) && partKeys(longer).includes(key)
}

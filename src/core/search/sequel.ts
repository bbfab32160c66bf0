import { readName } from '../titles/readName'
import { numberOr, wordsOf } from '../titles/words'
import { weightOf } from './words'

const tellingWords = (text: string) =>
  wordsOf(text)
    .map(numberOr)
    .filter(word => weightOf(word) > 0.5)

/**
 * Returns a function that recognises the sequel meant by a phrase such as "avatar 2", the second film of that name. Few
 * sequels have their number in the title, so the films in `names` are counted in order of their years. Remakes, which
 * have the same name without any addition, don't count.
 */
export function sequelMeant(phrase: string, names: readonly string[]): (name: string) => boolean {
  const words = tellingWords(phrase)
  const number = words.pop() ?? ''
  if (!words.length || !/^[2-9]$/.test(number)) return () => false
  const films = new Map<string, { year: number; isLonger: boolean; isNumbered: boolean }>()
  for (const name of names) {
    const { title, year } = readName(name)
    const own = tellingWords(title)
    if (!year || !words.every((word, i) => word === own[i])) continue
    // Only a number right after the phrase's words counts: "Harry Potter y las Reliquias de la Muerte - Parte 2" is the
    // eighth film.
    const ownNumber = own[words.length] ?? ''
    if (ownNumber === number) return () => false
    const isNumbered = /^[2-9]$/.test(ownNumber)
    films.set(name, { year, isLonger: own.length > words.length, isNumbered })
  }
  const yearsOf = (isLonger: boolean) =>
    [...films.values()].filter(film => film.isLonger === isLonger).map(({ year }) => year)
  const first = Math.min(...yearsOf(false), ...yearsOf(true))
  const years = [...new Set([first, ...yearsOf(true)])].sort((a, b) => a - b)
  const meant = years[Number(number) - 1]
  return name => {
    const film = films.get(name)
    return !!film?.isLonger && !film.isNumbered && film.year === meant
  }
}

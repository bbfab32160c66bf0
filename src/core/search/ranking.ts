import type { StreamItem } from '../catalog'
import { plainText } from '../titles/clean'
import { dominantCountryPrefixes, languageOf, wantedLanguages } from '../titles/languages'
import { wordsOf } from '../titles/words'
import type { GroupWords } from './groupsCalled'

/** What puts an item before others that match equally well. */
export interface Wishes {
  /** Names of the groups whose items come first. */
  favoriteGroups?: readonly string[]
  /**
   * A language code such as "es". Items whose group's name contains it come first if no favourite group has a country
   * code.
   */
  languageCode?: string
}

/** Puts favourite groups first, then those in the user's languages. Otherwise keeps the order. */
export function wantedGroupsFirst<Group extends GroupWords>(
  groups: Group[],
  { favoriteGroups = [], languageCode }: Wishes,
): Group[] {
  const nameOf = (words: readonly string[]) => words.join(' ')
  const favorites = new Set(favoriteGroups.map(name => nameOf(wordsOf(name))))
  const languages = wantedLanguages(favoriteGroups, languageCode)
  if (!favorites.size && !languages.length) return groups
  const isFavorite = ({ words }: Group) => favorites.has(nameOf(words))
  const languageIn = ({ words }: Group) => languageOf(words[0] ?? '')
  const others = groups.filter(group => !isFavorite(group))
  return [
    ...groups.filter(isFavorite),
    ...languages.flatMap(language => others.filter(group => languageIn(group) === language)),
    ...others.filter(group => !languages.includes(languageIn(group))),
  ]
}

/** Returns a function that scores an item for the phrase. Its name counts most, then its group. */
export function itemMatchScore(phrase: string, { favoriteGroups = [], languageCode }: Wishes) {
  const wanted = plainText(phrase)
  const favorites = new Set(favoriteGroups.map(plainText))
  const dominant = dominantCountryPrefixes(favoriteGroups)
  const prefixes = dominant.size || !languageCode ? [...dominant] : [languageCode.toLowerCase()]
  return (item: Pick<StreamItem, 'name' | 'categoryName'>): number => {
    const name = plainText(item.name)
    const group = plainText(item.categoryName)
    let score = 0
    if (name === wanted) score += 30
    if (name.includes(wanted)) score += 40
    if (favorites.has(group)) score += 20
    if (prefixes.some(prefix => group.includes(prefix))) score += 10
    if (holdsWhole(name, wanted)) score += 5
    return score
  }
}

const isWordLetter = (letter = '') => /\w/.test(letter)

/** Whether the words appear on their own in the text, not as part of longer words. */
function holdsWhole(text: string, words: string): boolean {
  if (!isWordLetter(words[0]) || !isWordLetter(words.at(-1))) return false
  for (let at = text.indexOf(words); at >= 0; at = text.indexOf(words, at + 1)) {
    if (!isWordLetter(text[at - 1]) && !isWordLetter(text[at + words.length])) return true
  }
  return false
}

import type { StreamItem } from '../catalog'
import { plainText } from '../titles/clean'
import { languageOf } from '../titles/languages'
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

/** The most frequent country codes in front of these names: "es" for "ES | Cine", "ES - Drama" and "LAT| Terror". */
function dominantCountryPrefixes(groupNames: readonly string[]): Set<string> {
  const counts = new Map<string, number>()
  for (const name of groupNames) {
    const prefix = /^([A-ZÀ-Ü]{2,4})\s*[|-]/.exec(name.trim().toUpperCase())?.[1]?.toLowerCase()
    if (prefix) counts.set(prefix, (counts.get(prefix) ?? 0) + 1)
  }
  const most = Math.max(...counts.values())
  return new Set([...counts.keys()].filter(prefix => counts.get(prefix) === most))
}

/** The country codes in front of the favourite groups or, if they have none, the user's language. */
function wantedPrefixes({ favoriteGroups = [], languageCode }: Wishes): string[] {
  const dominant = dominantCountryPrefixes(favoriteGroups)
  return dominant.size || !languageCode ? [...dominant] : [languageCode.toLowerCase()]
}

/** Puts favourite groups first, then those in the user's language. Otherwise keeps the order. */
export function wantedGroupsFirst<Group extends GroupWords>(groups: Group[], wishes: Wishes): Group[] {
  const nameOf = (words: readonly string[]) => words.join(' ')
  const favorites = new Set(wishes.favoriteGroups?.map(name => nameOf(wordsOf(name))))
  const languages = wantedPrefixes(wishes).map(languageOf)
  if (!favorites.size && !languages.length) return groups
  const ranked: [Group[], Group[], Group[]] = [[], [], []]
  for (const group of groups) {
    const isInLanguage = languages.includes(languageOf(group.words[0] ?? ''))
    ranked[favorites.has(nameOf(group.words)) ? 0 : isInLanguage ? 1 : 2].push(group)
  }
  return ranked.flat()
}

/** Returns a function that scores an item for the phrase. Its name counts most, then its group. */
export function itemMatchScore(phrase: string, wishes: Wishes) {
  const wanted = plainText(phrase)
  const favorites = new Set(wishes.favoriteGroups?.map(plainText))
  const prefixes = wantedPrefixes(wishes)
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

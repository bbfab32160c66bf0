import { weightOf } from '../../../core/search/words'
import { spellingsOf } from '../../../core/titles/words'
import type { EditionNames } from './ListNames'
import type { NameIndex } from './NameIndex'
import { splitsOf } from './wordsOfNames'

/** Weight of a match with part of a longer word; a whole word has 1. */
const partOfWord = 0.7

/**
 * The ids of up to `most` items whose names match these words, best first; among equal matches, shorter names first.
 * Leaves out names that score no more than half as much as the best one.
 */
export function candidatesIn(
  { firstId, index }: EditionNames,
  words: readonly string[],
  most: number,
): number[] {
  const scores = new Float32Array(index.lengths.length)
  const lastWord = new Uint8Array(scores.length)
  const found: number[] = []
  const add = (names: Iterable<number>, weight: number, word: number) => {
    for (const name of names) {
      if (lastWord[name] === word) continue
      if (!lastWord[name]) found.push(name)
      lastWord[name] = word
      scores[name]! += weight
    }
  }
  const telling = words.filter(word => weightOf(word) > 0.5)
  const wanted = telling.length ? telling : words
  for (const [i, word] of wanted.entries())
    for (const { names, share } of namesHolding(index, word, wanted.length === 1))
      add(names, weightOf(word) * share, i + 1)
  // Also finds "starwars" for "star wars", and "telecinco" for "tele 5".
  for (const [i, word] of words.slice(1).entries())
    for (const spelling of spellingsOf(word))
      add(index.namesWith(words[i]! + spelling), 2, wanted.length + 1 + i)

  const least = found.reduce((most, name) => Math.max(most, scores[name]!), 0) / 2
  const rankOf = (name: number) => scores[name]! - index.lengths[name]! / 1000
  // Sorting plain numbers first is much faster than sorting all names by rank.
  const lowest = Float64Array.from(found, rankOf).sort().at(-most) ?? 0
  return found
    .filter(name => scores[name]! > least && rankOf(name) >= lowest)
    .sort((a, b) => rankOf(b) - rankOf(a))
    .slice(0, most)
    .map(name => firstId + name)
}

function* namesHolding(index: NameIndex, word: string, isOnly: boolean) {
  const spellings = spellingsOf(word)
  for (const spelling of spellings) yield { names: index.namesWith(spelling), share: 1 }
  for (const halves of splitsOf(index, word)) yield { names: index.namesWithAll(halves), share: 1 }
  // A single letter is only the beginning of a word if nothing else was typed: not in "x men".
  if (spellings.length > 1 || word.length < (isOnly ? 1 : 2)) return
  const others = word.length < 4 ? index.wordsThatBeginWith(word) : index.wordsThatHold(word)
  for (const other of others) yield { names: index.namesWith(other), share: partOfWord }
}

import { expect, test } from 'vitest'
import { copiesOfTitle } from './copies'
import { readName } from './readName'
import { possibleTitles, titleKeys } from './sameTitle'
import {
  looseNames,
  type WellKnownTitle,
  waysWithoutYear,
  waysWithYear,
  wellKnownTitles,
  withoutAccents,
} from './wellKnown.fixture'

/** Treats "The Batman" and "Batman" as the same name. */
const simplified = (text: string) =>
  withoutAccents(text)
    .toLowerCase()
    .replace(/\b(?:the|and)\b|[^\p{L}\p{N}]/gu, '')

/**
 * Looks up all well-known titles in a list that contains only half of them, with names in the format of `write`.
 * Searches by key, as a store does.
 */
function ask(write: (typeof waysWithYear)[number], half: number) {
  const owned = wellKnownTitles.filter((_, i) => i % 2 === half)
  const copies = owned.map(title => ({ title, name: write(title), additionalInfoJson: null }))
  const byKey = new Map<string, Set<(typeof copies)[number]>>()
  for (const copy of copies) {
    for (const key of titleKeys(possibleTitles(readName(copy.name))))
      byKey.set(key, (byKey.get(key) ?? new Set()).add(copy))
  }
  return wellKnownTitles.map(title => {
    const candidates = new Set(titleKeys(title.names).flatMap(key => [...(byKey.get(key) ?? [])]))
    const ofKind = [...candidates].filter(copy => copy.title.kind === title.kind)
    return { title, isOwned: owned.includes(title), found: copiesOfTitle(title, ofKind) }
  })
}

const sharesName = (a: WellKnownTitle, b: WellKnownTitle) =>
  a.names.some(name => b.names.some(other => simplified(name) === simplified(other)))

test('the best-known titles find their own copies in a list, and no others', () => {
  const answers = [0, 1].flatMap(half => waysWithYear.flatMap(write => ask(write, half)))
  const wrong = answers.flatMap(({ title, found }) =>
    found
      .filter(copy => copy.title !== title)
      .map(({ name }) => `${title.names[0]} (${title.year}): ${name}`),
  )
  expect(wrong).toEqual([])
  const owned = answers.filter(({ isOwned }) => isOwned)
  const missed = owned.filter(({ found }) => found.length === 0).map(({ title }) => title.names[0])
  expect(missed.length / owned.length, `not found: ${missed}`).toBeLessThan(0.01)
})

test('names without a year may mean a namesake, but never a sequel', () => {
  const answers = [0, 1].flatMap(half => waysWithoutYear.flatMap(write => ask(write, half)))
  const wrong = answers.flatMap(({ title, found }) =>
    found.filter(copy => !sharesName(copy.title, title)).map(({ name }) => `${title.names[0]}: ${name}`),
  )
  expect(wrong).toEqual([])
  const owned = answers.filter(({ isOwned }) => isOwned)
  const missed = owned.filter(({ found }) => found.length === 0).map(({ title }) => title.names[0])
  expect(missed.length / owned.length, `not found: ${missed}`).toBeLessThan(0.03)
})

test('also finds names that differ from the metadata service’s, and confuses none', () => {
  const items = looseNames.map(({ name }) => ({ name, additionalInfoJson: null }))
  const answers = wellKnownTitles
    .filter(({ kind }) => kind === 'movie')
    .flatMap(title => copiesOfTitle(title, items).map(({ name }) => ({ name, title })))
  const isRight = ({ name, title }: (typeof answers)[number]) =>
    looseNames.some(known => known.name === name && known.title === title)
  expect(answers.filter(answer => !isRight(answer))).toEqual([])
  const missed = looseNames.filter(({ name }) => !answers.some(answer => answer.name === name))
  expect(missed.map(({ name }) => name)).toEqual([])
})

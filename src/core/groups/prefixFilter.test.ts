import { expect, test } from 'vitest'
import { buildGroupPatternRows, repeatedGroupPrefixes } from './groupPatternRows'
import { patternModeOf, withPatternMode } from './patternMode'
import { countGroupsWithPrefix, filterGroupNamesByPrefix, groupPrefixOf } from './prefixFilter'

test.each([
  ['ES| Noticias', 'ES'],
  ['ES: Cine', 'ES'],
  ['ES - Deportes', 'ES'],
  ['UK.News', 'UK'],
  ['FR·Info', 'FR'],
  [' Canal Sur', 'Canal'],
  ['|ES| Noticias', '|ES| Noticias'],
  ['  ', ''],
])('prefix of "%s"', (name, prefix) => expect(groupPrefixOf(name)).toBe(prefix))

test('shows included prefixes and hides excluded ones, in the given order', () => {
  const names = ['FR Info', 'es: Cine', 'ES| Noticias', 'Varios']
  const filter = (include: string[], exclude: string[]) =>
    filterGroupNamesByPrefix(names, { include, exclude })
  expect(filter([], [])).toEqual(names)
  expect(filter(['es'], [])).toEqual(['es: Cine', 'ES| Noticias'])
  expect(filter([], ['Es', 'FR'])).toEqual(['Varios'])
  expect(filter(['es'], ['es'])).toEqual([])
  expect(filter(['es '], [])).toEqual([])
})

test('a blank pattern matches no groups', () => {
  expect(countGroupsWithPrefix('Es', ['ES| A', 'es-B', 'ESP'])).toBe(2)
  expect(countGroupsWithPrefix(' ', ['', ' '])).toBe(0)
})

test('the filter manager lists shared prefixes and stored patterns, most frequent first', () => {
  const names = ['FR Info', 'ES| Noticias', 'UK| News', 'ES| Deportes', 'es: Cine', 'UK Sport', ' ']
  const shared = [
    { pattern: 'ES', count: 3 },
    { pattern: 'UK', count: 2 },
  ]
  expect(repeatedGroupPrefixes(names)).toEqual(shared)
  expect(buildGroupPatternRows(names, ['es', 'fr', 'XXX', ''])).toEqual([
    ...shared,
    { pattern: 'fr', count: 1 },
    { pattern: 'XXX', count: 0 },
  ])
})

test('a pattern is in at most one list, whatever its spelling', () => {
  const stored = { include: ['UK', 'es'], exclude: ['XXX'] }
  expect(['ES', 'xxx', 'FR'].map(pattern => patternModeOf(stored, pattern))).toEqual([
    'include',
    'exclude',
    'none',
  ])
  expect(withPatternMode(stored, 'ES', 'exclude')).toEqual({ include: ['UK'], exclude: ['XXX', 'ES'] })
  expect(withPatternMode(stored, 'ES', 'include')).toEqual({ include: ['UK', 'ES'], exclude: ['XXX'] })
  expect(withPatternMode(stored, 'xxx', 'none')).toEqual({ include: ['UK', 'es'], exclude: [] })
})

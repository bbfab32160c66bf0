import { expect, test } from 'vitest'
import { filterItemsByQuery, normalizeTitleForMatch, searchItemsByName } from './match'
import { expandSearchTerms, searchTermsForTitle, titleSearchKeys } from './searchTerms'

const named = (...names: string[]) => names.map(name => ({ name }))
const names = (items: { name: string }[]) => items.map(({ name }) => name)

test.each([
  ['  Amélie (2001) ', 'amelie'],
  ['1999: Odisea_2150', 'odisea 2150'],
  ['El año 1850 — ¡ya!', 'el ano 1850 ya'],
  ['الهيبة (2017)', 'الهيبة'],
  ['( 1999 )', ''],
])('comparison key of "%s"', (title, key) => expect(normalizeTitleForMatch(title)).toBe(key))

test('channels are found without their quality tags, titles without their labels', () => {
  const items = named('ES: LA HD 1', 'La 1', 'La 2', 'LA 4K 1')
  expect(names(searchItemsByName(' la 1 ', items))).toEqual(['ES: LA HD 1', 'La 1', 'LA 4K 1'])
  const tagged = [
    { name: 'La 1 HD', qualityTag: 'HD' },
    { name: 'La 1 4K', qualityTag: '4K' },
  ]
  expect(names(searchItemsByName('LA 1', tagged))).toEqual(['La 1 4K', 'La 1 HD'])
  expect(filterItemsByQuery('el reino', named('ES: El (2020) Reino - S01E02'), true)).toHaveLength(1)
  expect(filterItemsByQuery(' ', named('Dark'), true)).toEqual([])
})

test('a spoken request becomes its telling words and their topic', () => {
  expect(expandSearchTerms('Quiero ver fútbol')).toEqual([
    'quiero ver fútbol',
    'fútbol',
    'futbol',
    'laliga',
    'champions',
    'bein',
    'dazn',
  ])
  expect(expandSearchTerms('ver')).toEqual(['ver'])
  expect(expandSearchTerms('  ')).toEqual([])
})

test('search keys of a title are its cleaned form, its words and itself', () => {
  expect(titleSearchKeys('ES: El Reino - S01', 'series')).toEqual(['el reino', 'reino', 'es: el reino - s01'])
  expect(titleSearchKeys('It', 'movie')).toEqual([])
  expect(searchTermsForTitle('It', 'movie')).toEqual(['it'])
  expect(searchTermsForTitle('Terror (1978)', 'movie')).toEqual([
    'terror (1978)',
    'terror',
    '(1978)',
    'horror',
    'scary',
    'thriller',
  ])
})

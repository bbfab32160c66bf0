import { expect, test } from 'vitest'
import {
  bestMovieMatch,
  bestSeriesMatch,
  filterItemsByQuery,
  matchCatalogMovies,
  matchCatalogSeries,
  normalizeTitleForMatch,
  searchItemsByName,
  titleSimilarity,
} from './match'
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

test.each([
  ['dark', 'dark', 1],
  ['', '', 0],
  ['dark', 'dark matter', 0.85 + (0.12 * 4) / 11],
  ['ted', 'ted lasso', 0.5],
  ['house the', 'the house', 1],
  ['a b', 'a c', 0],
])('"%s" and "%s" are alike by %d', (a, b, similarity) => {
  expect(titleSimilarity(a, b)).toBeCloseTo(similarity)
  expect(titleSimilarity(b, a)).toBeCloseTo(similarity)
})

test('a series is found under labels and seasons, the most similar first', () => {
  const items = named('Dark Matter', 'Darkwing', 'ES: Netflix | Dark (2017) - S01', 'EN: Dark', 'Lost')
  expect(names(matchCatalogSeries('Dark', items))).toEqual([
    'ES: Netflix | Dark (2017) - S01',
    'EN: Dark',
    'Darkwing',
    'Dark Matter',
  ])
  expect(bestSeriesMatch('Dark', items)).toBe(items[2])
  expect(matchCatalogSeries(' (2017) ', items)).toEqual([])
})

test('the best copy of a film comes first, then the most similar one', () => {
  const items = named('Dune (2021) SD', 'Dune (2021) 720p', 'Dune Parte Dos 4K', 'Dune Dos 4K', 'Duna 4K')
  expect(names(matchCatalogMovies('Dune', items))).toEqual([
    'Dune Dos 4K',
    'Dune Parte Dos 4K',
    'Dune (2021) 720p',
    'Dune (2021) SD',
  ])
  expect(bestMovieMatch('Duna', items)).toBe(items[4])
  expect(bestMovieMatch('Matrix', items)).toBeUndefined()
})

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

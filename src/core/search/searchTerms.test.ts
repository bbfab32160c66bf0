/*
 * Pins the exact order of the expanded terms, so reordering the synonyms of "fútbol" fails here.
 */
import { expect, test } from 'vitest'
import { expandSearchTerms } from './searchTerms'

test('a spoken request becomes its meaningful words and their topic', () => {
  expect(expandSearchTerms('Quiero ver fútbol')).toEqual([
    'quiero ver fútbol',
    'fútbol',
    'futbol',
    'laliga',
    'champions',
    'bein',
    'dazn',
  ])
  // The whole phrase is kept even when filtering leaves no words.
  expect(expandSearchTerms('ver')).toEqual(['ver'])
  expect(expandSearchTerms('  ')).toEqual([])
})

import { expect, test } from 'vitest'
import { canonicalMoodTag } from './moods'
import { exploreRegion } from './regions'

test.each([
  ['es-MX', 'MX'],
  ['es_419', 'ES'],
  ['es', 'ES'],
  ['en', 'ES'],
  ['fr-ZR', 'CD'],
  ['my-BU', 'MM'],
  ['de-DD', 'DE'],
  ['fr-FX', 'FR'],
  ['pt-TP', 'TL'],
  ['ar-YD', 'YE'],
  ['', 'ES'],
  ['C.UTF-8', 'ES'],
])('a device in "%s" explores titles for %s', (locale, region) => {
  expect(exploreRegion(locale)).toBe(region)
})

test.each([
  ['calm', 'Calm'],
  [' DARK ', 'Dark'],
  ['sleepy', undefined],
  ['', undefined],
  [null, undefined],
])('mood %j is %s', (text, mood) => expect(canonicalMoodTag(text)).toBe(mood))

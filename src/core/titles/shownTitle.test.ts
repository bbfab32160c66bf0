import { expect, test } from 'vitest'
import { shownTitle, versionTitle } from './shownTitle'

test.each([
  ['ES - Órbita baja (2025)', 'Órbita baja'],
  ['|LAT| Marea de abril', 'Marea de abril'],
  ['ES - El valle de Orza (2021) — Piloto', 'El valle de Orza — Piloto'],
  ['La isla de Lira (2020) FHD', 'La isla de Lira'],
  ['La luz de Ártica (2024) 4K HDR', 'La luz de Ártica'],
  ['AR - La carta de abril 14 1080p', 'La carta de abril 14'],
  ['IT: Capítulo dos', 'IT: Capítulo dos'],
  ['Us', 'Us'],
  ['1917', '1917'],
  ['(2012)', '(2012)'],
])('%s is shown as %s', (name, shown) => expect(shownTitle(name)).toBe(shown))

test('versions keep what tells them apart', () => {
  expect(versionTitle('4K - La luz de Ártica (2024) 4K HDR')).toBe('La luz de Ártica 4K HDR')
  expect(versionTitle('EN - La luz de Ártica (2024)')).toBe('La luz de Ártica')
})

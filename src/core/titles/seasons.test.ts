import { expect, test } from 'vitest'
import { cleanEpisodeTitle, seasonChipLabel, sortedSeasonKeys, sortedSeasonLabels } from './seasons'

test('a TV sorts seasons by their digits, phones by their names', () => {
  const seasons = { 'Temporada 10': 0, Especiales: 0, 'Temporada 2': 0, '1': 0 }
  expect(sortedSeasonKeys(seasons)).toEqual(['Especiales', '1', 'Temporada 2', 'Temporada 10'])
  expect(sortedSeasonLabels(seasons)).toEqual(['1', 'Especiales', 'Temporada 2', 'Temporada 10'])
  expect(sortedSeasonLabels({ '10': 0, '02': 0, '1': 0 })).toEqual(['1', '02', '10'])
  expect(['01', ' Especiales ', ' '].map(seasonChipLabel)).toEqual(['T1', 'Especiales', '—'])
})

test.each([
  ['Casa - Piloto', 1, 'Casa', 'Piloto'],
  ['S02E05 Episodio 5 - Final', 5, '', 'Final'],
  ['CASA · 1x02 Vuelta', 2, ' casa ', 'Vuelta'],
  ['ep3. Piloto', 3, '', 'Piloto'],
  ['03 - Piloto', 3, '', 'Piloto'],
  ['3 Piloto', 3, '', '3 Piloto'],
  ['Episodio 30', 3, '', 'Episodio 30'],
  ['Casablanca', 3, 'Casa', 'Casablanca'],
  ['- Piloto', 3, '', '- Piloto'],
  ['Casa', 3, 'Casa', 'Episodio 03'],
  ['', 0, '', 'Episodio'],
])('episode "%s" number %d of "%s" is "%s"', (raw, number, series, title) => {
  expect(cleanEpisodeTitle(raw, number, series)).toBe(title)
})

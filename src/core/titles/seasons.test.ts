import { expect, test } from 'vitest'
import { cleanEpisodeTitle, episodeLabel, seasonChipLabel, seasonLabel, sortedSeasonKeys } from './seasons'

test('sorts seasons by number, specials last', () => {
  const seasons = { 'Temporada 10': 0, Especiales: 0, '0': 0, 'Temporada 2': 0, '01': 0 }
  expect(sortedSeasonKeys(seasons)).toEqual(['01', 'Temporada 2', 'Temporada 10', '0', 'Especiales'])
  expect(['01', ' Especiales ', '0', ' '].map(seasonChipLabel)).toEqual([
    'T1',
    'Especiales',
    'Especiales',
    '—',
  ])
})

test.each([
  ['Casa - Piloto', 1, 'Casa', 'Piloto'],
  ['S02E05 Episodio 5 - Final', 5, '', 'Final'],
  ['CASA · 1x02 Vuelta', 2, ' casa ', 'Vuelta'],
  ['Casa - S01E02 - Vuelta', 2, 'ES - Casa (2024)', 'Vuelta'],
  ['ES - Casa S01E100 - Cien', 100, 'ES - Casa (2024)', 'Cien'],
  ['ES: Casa (Serie) - S01E02', 2, 'Casa', 'Episodio 02'],
  ['Casa - 1x02 - Vuelta', 2, 'ES - Casa (2024)', 'Vuelta'],
  ['Otra S01E02 Vuelta', 2, 'Casa', 'Otra S01E02 Vuelta'],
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

test.each([
  ['3', 'Temporada 3'],
  ['S03', 'Temporada 3'],
  ['season 3', 'Temporada 3'],
  ['Temporada 01', 'Temporada 1'],
  ['season_4', 'season 4'],
  ['T-1', 'T 1'],
  ['_2_', 'Temporada 2'],
  [' - ', 'Sin temporada'],
  ['Especiales', 'Especiales'],
  ['0', 'Especiales'],
])('season "%s" is called "%s"', (key, label) => expect(seasonLabel(key)).toBe(label))

test('an episode without a number is counted by its position', () => {
  const episode = (episodeNumber: number) => ({
    id: '1',
    title: '',
    episodeNumber,
    containerExtension: 'mp4',
    plot: null,
  })
  expect(episodeLabel('02', episode(7), 3)).toBe('T2 E7')
  expect(episodeLabel(' ', episode(0), 3)).toBe('T? E4')
  expect(episodeLabel('0', episode(2), 3)).toBe('Especiales E2')
})

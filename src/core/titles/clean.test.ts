import { expect, test } from 'vitest'
import { cleanMovieTitle, foldAccents, stripQualityTags } from './clean'

test.each([
  ['The.Matrix.1999.1080p.BluRay.x264.mkv', 'The Matrix'],
  ['ES - Amélie (2001) Castellano DUAL 720P', 'ES Amélie'],
  ['Spider-Man: No Way Home [4K] (2021)', 'Spider Man No Way Home'],
  ['Blade Runner 2049 (2017)', 'Blade Runner'],
  ['الرسالة (1976) 4k', 'الرسالة'],
  ['Dualidad – Spanish-Multi', 'Dualidad'],
  ['1917 ', '1917'],
])('film title of "%s"', (name, title) => expect(cleanMovieTitle(name)).toBe(title))

test.each([
  ['ES: LA 1 FHD', 'ES LA 1'],
  ['DAZN 1 4 K | HEVC', 'DAZN 1'],
  ['Movistar 1080p Deportes HD2', 'Movistar Deportes 2'],
  ['SHD TV', 'SHD TV'],
  [' 4K UHD ', '4K UHD'],
])('channel name of "%s"', (name, title) => expect(stripQualityTags(name)).toBe(title))

test('accents go, other scripts stay', () => {
  expect(foldAccents('Ñandú, Çà Ÿ, Straße, Œuvre, قناة')).toBe('Nandu, Ca Y, Straße, Œuvre, قناة')
})

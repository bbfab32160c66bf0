import { expect, test } from 'vitest'
import { cleanMovieTitle, cleanSeriesTitle, foldAccents, stripQualityTags } from './clean'

test.each([
  ['ES: La Casa de Papel - S01E02', 'La Casa de Papel'],
  ['ES: Netflix | Dark - S01E02', 'Dark'],
  ['ES| Juego de Tronos (2011) ~ T8 Latino', 'Juego de Tronos'],
  ['AR: الهيبة - S02 E05', 'الهيبة'],
  ['FR | Amélie | Temporada 2', 'Amélie'],
  ['Dr. House | S05', 'Dr House'],
  ['Dark: 1x05', 'Dark'],
  ['Lost 1x05', 'Lost 1x05'],
  ['The Office (US) (2005) [N] (Serie)', 'The Office US'],
  ['Élite [a] [B]', 'Élite B'],
  ['CSI: Miami', 'Miami'],
  ['Agentes de una organización secreta: El final', 'Agentes de una organización secreta El final'],
  ['|ES| Vis a Vis', 'ES Vis a Vis'],
  ['ES:  1899 ', '1899'],
  [' ES: ', 'ES:'],
  ['', ''],
])('series title of "%s"', (name, title) => expect(cleanSeriesTitle(name)).toBe(title))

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

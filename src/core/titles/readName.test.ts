import { expect, test } from 'vitest'
import { isEpisodeName, type NameReading, readName } from './readName'
import { possibleTitles, titleKeys } from './sameTitle'

const read = (name: string) => {
  const { labels, titleWithYear, episodeText, ...reading } = readName(name)
  return reading
}
const reading = (title: string, year?: number, season?: number, episode?: number) => ({
  title,
  ...(year && { year }),
  ...(season && { season }),
  ...(episode && { episode }),
})

test.each([
  '|ES| Dune (2021) 4K',
  'ES - Dune (2021)',
  'ES| Dune (2021)',
  '[ES] Dune [2021]',
  '4K-ES - Dune (2021)',
  'ES HD - NF - Dune (2021) FHD',
  'MX: Netflix | Dune (2021) [Dual]',
  '|ALB| Dune (2021)',
  'Dune.2021.1080p.BluRay.DDP5.1.x264-GRP.mkv',
  'Dune_(2021)_[4K].mp4',
  'Dune 2021',
  'Dune - 2021',
  'ES: Dune HD 2021',
  '(2021) Dune',
  '★ Dune (2021) ᴴᴰ',
  'Dune (2021) (Castellano) HD',
  'Dune (2021) Audio Latino',
  'Dune 4K (2021)',
  'Dune (2021) Full HD',
  'Dune [Full-HD] 2021 Dolby Vision',
  'Dune (2021) |LAT|',
  'ESTRENO | Dune (Versión extendida) (2021)',
  'PRIME VIDEO - Dune (2021)',
  'SHO - Dune (2021)',
  '4K-A+ - Dune (2021)',
  'TOP - Dune (2021)',
  'NEW | Dune (2021)',
  '┃ES┃ Dune (2021)',
  '▎4K▎Dune (2021)',
  'Dune 3D (2021)',
  'Dune 3D 2021',
  'ES • Dune (2021)',
  'Dune - 2021 - 1080p',
  'Dune.2021.FRENCH.1080p.WEB.H264-GRP',
  'Dune (2021 1080p)',
  'Dune (2021) [MicroHD 1080p][DUAL]',
  'Dune (2021) *NUEVO*',
  'Dune (2021) ★ 8.0',
  '{4K} Dune {2021}',
  'Dune [BluRayRIP][AC3 5.1 Castellano][2021]',
  'DISNEY PLUS - Dune (2021) ()',
])('"%s" is Dune of 2021', name => expect(read(name)).toEqual(reading('Dune', 2021)))

test.each([
  ['1917 (2019)', reading('1917', 2019)],
  ['1917', reading('1917')],
  ['Blade Runner 2049 2017', reading('Blade Runner 2049', 2017)],
  ['Wonder Woman 1984 (2020)', reading('Wonder Woman 1984', 2020)],
  ['2001: Una odisea del espacio (1968)', reading('2001: Una odisea del espacio', 1968)],
  ['ES - [REC] 2 (2009) HD', reading('[REC] 2', 2009)],
  ['[REC]', reading('[REC]')],
  ['IT: Capítulo dos (2019)', reading('IT: Capítulo dos', 2019)],
  ['IT - Perfetti sconosciuti', reading('Perfetti sconosciuti')],
  ['THE LAST OF US 4K', reading('THE LAST OF US')],
  ['MAD MAX 1979 1080P', reading('MAD MAX', 1979)],
  ['S.W.A.T.2017.1080p', reading('S.W.A.T', 2017)],
  ['T2 Trainspotting', reading('T2 Trainspotting')],
  ['4x4 (2019)', reading('4x4', 2019)],
  ['CSI: Miami', reading('CSI: Miami')],
  ['Top Gun - Maverick (2022)', reading('Top Gun - Maverick', 2022)],
  ['TOP GUN - MAVERICK', reading('TOP GUN - MAVERICK')],
  ['New York - New York (1977)', reading('New York - New York', 1977)],
  ['Kids - Vidas perdidas (1995)', reading('Kids - Vidas perdidas', 1995)],
  ['SPY KIDS - 2 (2002)', reading('SPY KIDS - 2', 2002)],
  ['Piraña 3D', reading('Piraña 3D')],
  ['Spy Kids 3D: Game Over (2003)', reading('Spy Kids 3D: Game Over', 2003)],
  ['Tom &amp; Jerry (2021)', reading('Tom & Jerry', 2021)],
  ['Ocean&#039;s Eleven', reading("Ocean's Eleven")],
  ['R&B;', reading('R&B;')],
  ['22.11.63', reading('22.11.63')],
  ['LOVE • HATE', reading('LOVE • HATE')],
  ['Hora punta 3 (2007), Rush Hour 3', reading('Hora punta 3, Rush Hour 3', 2007)],
  ['WALL•E (2008)', reading('WALL•E', 2008)],
  ['Pardon My French', reading('Pardon My French')],
  ['الحشاشين (2024) مترجم', reading('الحشاشين', 2024)],
  ['KR - 기생충 (2019) 4K', reading('기생충', 2019)],
  ['El valle de Orza (2021) — Piloto', reading('El valle de Orza — Piloto', 2021)],
  [' 4K ', reading('4K')],
  ['', reading('')],
])('the title in "%s" stays whole', (name, expected) => expect(read(name)).toEqual(expected))

test.each([
  ['NF - Dark S01 E02', reading('Dark', undefined, 1, 2)],
  ['Dark S1:E2', reading('Dark', undefined, 1, 2)],
  ['Dark: 1x05 - Verdades', reading('Dark', undefined, 1, 5)],
  ['Dark [S01E05] Verdades', reading('Dark', undefined, 1, 5)],
  ['Dark T1 Cap. 5', reading('Dark', undefined, 1, 5)],
  ['Dark Saison 1 Épisode 5', reading('Dark', undefined, 1, 5)],
  ['FR | Amélie | Temporada 2', reading('Amélie', undefined, 2)],
  ['Juego de Tronos (2011) ~ T8 Latino', reading('Juego de Tronos', 2011, 8)],
  ['The.Office.S02E10.2005.720p.HDTV', reading('The Office', undefined, 2, 10)],
  ['The Office (US) (2005) [N] (Serie) 2ª Temporada', reading('The Office', 2005, 2)],
  ['Dark_T1_Cap_5', reading('Dark', undefined, 1, 5)],
  ['Dark [E05] HD', reading('Dark', undefined, undefined, 5)],
])('season and episode in "%s"', (name, expected) => {
  expect(read(name)).toEqual(expected)
  expect(isEpisodeName(name)).toBe('episode' in expected)
})

test('a bare year at the end may belong to the title', () => {
  const withYear = (name: string) => readName(name).titleWithYear
  expect(withYear('Verano 1993 HD')).toBe('Verano 1993')
  expect(withYear('Argentina, 1985')).toBe('Argentina, 1985')
  expect(withYear('Espacio: 1999')).toBe('Espacio: 1999')
  expect(withYear('Dune HD 2021')).toBeUndefined()
  expect(withYear('Dune - 2021')).toBeUndefined()
  expect(withYear('Verano 1993 (2017)')).toBeUndefined()
})

test('keeps labels for telling copies apart', () => {
  const { labels }: NameReading = readName('4K-ES - Dune (2021) Latino [Dual]')
  expect(labels).toEqual(['4K-ES', 'Latino', 'Dual'])
})

test('no name takes long to read, whatever it contains', () => {
  const parts = [
    ...' \t_-()[|.:,"1\u0301★ﷺ',
    ...'ES |ES| (HD) 4K 1999 (1999) S01E02 1x Full web- a. ᴴᴰ'.split(' '),
  ]
  const names = parts.flatMap(part =>
    [part, `${part} `, `${part}-`, `${part} - `].map(text => `Dune ${text.repeat(100_000)} (2021)`),
  )
  const msToRead = (name: string) => {
    const start = performance.now()
    titleKeys(possibleTitles(readName(name)))
    return performance.now() - start
  }
  // Reading a name usually takes 0.1 ms, but some very long names took minutes before they were cut off. Only names
  // that take over 50 ms three times count as slow, because the machine may be busy.
  const slow = names.filter(name => [1, 2, 3].every(() => msToRead(name) > 50))
  expect(slow.map(name => name.slice(0, 20))).toEqual([])
})

import { expect, test } from 'vitest'
import { foldAccents, stripQualityTags } from './clean'

test.each([
  ['ES: LA 1 FHD', 'ES LA 1'],
  ['DAZN 1 4 K | HEVC', 'DAZN 1'],
  ['Movistar 1080p Deportes HD2', 'Movistar Deportes 2'],
  ['SHD TV', 'SHD TV'],
  [' 4K UHD ', '4K UHD'],
])('channel name of "%s"', (name, title) => expect(stripQualityTags(name)).toBe(title))

test('removes accents and keeps other scripts', () => {
  expect(foldAccents('Ñandú, Çà Ÿ, Straße, Œuvre, قناة')).toBe('Nandu, Ca Y, Straße, Œuvre, قناة')
})

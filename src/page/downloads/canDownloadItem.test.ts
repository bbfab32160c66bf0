import { expect, test } from 'vitest'
import { type IptvProvider, newProvider, type StreamType } from '../../core/catalog'
import { canDownloadItem } from './canDownloadItem'

const providers = [
  { ...newProvider({ name: 'Cuenta', isM3u: false }), id: 1 },
  { ...newProvider({ name: 'Lista', isM3u: true }), id: 2 },
] as IptvProvider[]

test.each<[string, StreamType, number | null, string, boolean]>([
  ['a film from an account', 'movie', 1, 'http://h/x.mp4', true],
  ['a film from a plain list', 'movie', 2, 'http://h/movie/u/p/1.mp4', false],
  ['a film from an unknown list, by its address', 'movie', 3, 'http://h/MOVIE/u/p/1.mp4', true],
  ['an unknown address', 'movie', null, 'http://h/1.mp4', false],
  ['a channel', 'live', 1, 'http://h/movie/u/p/1.ts', false],
])('%s', (_, type, providerId, url, can) =>
  expect(canDownloadItem({ type, providerId, url }, providers)).toBe(can),
)

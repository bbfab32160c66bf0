import { expect, test } from 'vitest'
import { newProvider, newStreamItem } from '../catalog'
import {
  buildEpisodeUrl,
  parseXtreamSeriesUrl,
  seriesStreamUrlFor,
  streamItemSeriesId,
} from './seriesAddress'

test.each([
  ['http://host:8080/series/@7:user/@7:password/77.mkv', 'http://host:8080/', '77'],
  [' https://host/live/x/series/u/p%2F1/77 ', 'https://host/live/x/', '77'],
  ['http://host:80/series/u/p/7.7.ts?x=1', 'http://host/', '7.7'],
])('%s is a series, with its episodes next to it', (address, baseUrl, seriesId) => {
  const parts = parseXtreamSeriesUrl(address)!
  expect(parts).toMatchObject({ baseUrl, seriesId })
  const account = address.split('series/')[1]!.split('/').slice(0, 2).join('/')
  expect(buildEpisodeUrl(parts, '901', 'mkv')).toBe(`${baseUrl}series/${account}/901.mkv`)
  expect(buildEpisodeUrl(parts, '901', ' ')).toBe(`${baseUrl}series/${account}/901.mp4`)
})

test('an episode can’t lead anywhere else or request another account', () => {
  const parts = parseXtreamSeriesUrl('http://host/series/@7:user/@7:password/77.ts')!
  expect(buildEpisodeUrl(parts, '../../@8:password?a#b', 'm/k')).toBe(
    'http://host/series/@7:user/@7:password/..%2F..%2F%408%3Apassword%3Fa%23b.m%2Fk',
  )
})

test.each([
  'http://host/series/u/p',
  'http://host/movie/u/p/77.mp4',
  'http://host/series/u/p/.ts',
  'series',
  '',
])('"%s" isn’t a series', address => expect(parseXtreamSeriesUrl(address)).toBeUndefined())

const account = {
  ...newProvider({
    isM3u: false,
    name: 'Cuenta',
    xtreamBaseUrl: 'tv.example:8080',
    xtreamUser: 'eva',
    xtreamPassword: 'faro',
  }),
  id: 7,
}
const series = (fields: object) =>
  newStreamItem({ name: 'Dark', url: '', categoryName: 'Series', providerId: 7, ...fields })

test.each([
  [{ url: 'http://a/series/u/p/5.ts', additionalInfoJson: '{"series_id":"6"}' }, '5'],
  [{ url: 'http://a/x.m3u8', additionalInfoJson: '{"series_id":" 6 "}', rawData: '{"series_id":7}' }, '6'],
  [{ rawData: '{"series_id":7}' }, '7'],
  [{ rawData: 'null' }, undefined],
])('the series id of %o is %s', (fields, id) => expect(streamItemSeriesId(series(fields))).toBe(id))

test('a series without its own address gets one from its account', () => {
  const address = 'http://tv.example:8080/series/@7:user/@7:password/6.ts'
  expect(seriesStreamUrlFor(series({ rawData: '{"series_id":6}' }), [account])).toBe(address)
  expect(seriesStreamUrlFor(series({ url: 'http://a/series/u/p/5.ts' }), [account])).toBe(
    'http://a/series/u/p/5.ts',
  )
  expect(seriesStreamUrlFor(series({ url: 'http://a/x.mp4' }), [account])).toBe('http://a/x.mp4')
  expect(seriesStreamUrlFor(series({ rawData: '{"series_id":6}' }), [])).toBeUndefined()
})

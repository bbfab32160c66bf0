/*
 * Checks what catalog item comes out of a single record, for live channels, films and series. Each
 * case goes through `read`, which builds a new reader over the same three groups, so no case
 * depends on another. Several tests put one record through both the normal and the streamed
 * reading to pin down where the two differ.
 */
import { expect, test } from 'vitest'
import { additionalInfo, type ImportedKind } from '../../core/catalog'
import { xtreamItemReader } from './xtreamItems'

function read(kind: ImportedKind, record: unknown, whileStreaming = false) {
  const groups = new Map([
    ['5', 'Canales'],
    ['6', ''],
    ['7', 'قنوات'],
  ])
  return xtreamItemReader(
    { providerId: 7, kind, streamBase: 'http://a:8080/', groups },
    { whileStreaming },
  )(record)
}

// Ids may be numbers or text. A null or blank extension gives way to the default of the kind, and
// a leading dot is dropped, so ".mkv" ends in "12.mkv". A series ignores the extension and takes
// its id from `series_id`.
test.each([
  ['live', { stream_id: 12 }, 'live/@7:user/@7:password/12.ts'],
  ['live', { stream_id: '12', container_extension: 'm3u8' }, 'live/@7:user/@7:password/12.m3u8'],
  ['movie', { stream_id: 12, container_extension: null }, 'movie/@7:user/@7:password/12.mp4'],
  ['movie', { stream_id: 12, container_extension: ' ' }, 'movie/@7:user/@7:password/12.mp4'],
  ['movie', { stream_id: 12, container_extension: '.mkv' }, 'movie/@7:user/@7:password/12.mkv'],
  ['series', { series_id: 12, container_extension: 'mkv' }, 'series/@7:user/@7:password/12.ts'],
] as const)('address of a %s record %o', (kind, record, path) => {
  expect(read(kind, record)?.url).toBe(`http://a:8080/${path}`)
})

// A known id wins even if its group name is empty: '6' gives '' and not 'Otra'. The unknown '99'
// falls back to the record's own `category_name`, and a record with neither gets the default of
// the reading.
test.each([
  [{ category_id: 5, category_name: 'Otra' }, 'Canales', 'Canales'],
  [{ category_id: '6', category_name: 'Otra' }, '', ''],
  [{ category_id: '99', category_name: 'Otra' }, 'Otra', 'Otra'],
  [{ category_id: null }, 'Movies', 'movie'],
])('group of the record %o', (record, whole, streamed) => {
  expect(read('movie', { name: 'A', ...record })?.categoryName).toBe(whole)
  expect(read('movie', { name: 'A', ...record }, true)?.categoryName).toBe(streamed)
})

test('an item is adult if it is marked with the number 1, or if its own text says so', () => {
  const isAdult = (record: object) => read('live', { name: 'Canal', ...record })?.isAdultContent
  // The flag is compared strictly, so the text '1' doesn't count. The plot counts because it
  // becomes the description that is examined.
  expect(
    [{ is_adult: 1 }, { is_adult: '1' }, { name: 'XXX 1' }, { plot: 'Solo adultos' }].map(isAdult),
  ).toEqual([true, false, true, true])
})

test('a group in Arabic letters makes its items Arabic', () => {
  expect(read('live', { name: 'News', category_id: 7 })).toMatchObject({ languageTag: 'AR', isArabic: true })
})

test('uses the first picture present', () => {
  const record = { name: 'A', stream_icon: 'http://icon', cover: 'http://cover' }
  expect(read('series', record)?.logo).toBe('http://cover')
  expect(read('series', record, true)?.logo).toBe('http://icon')
  expect(read('movie', { ...record, stream_icon: '' })?.logo).toBe('http://cover')
})

test('channels keep their guide id, even on TVs', () => {
  const record = { name: 'A', epg_channel_id: 'a.es', added: '1760000000' }
  expect(additionalInfo(read('live', record)!)).toEqual({ tvg_id: 'a.es', added: '1760000000' })
  expect(additionalInfo(read('live', record, true)!)).toEqual({ tvg_id: 'a.es' })
})

test('ignores anything that isn’t a record and, on TVs, records without a name', () => {
  expect([null, 'text', [1], 3].map(value => read('live', value))).toEqual([null, null, null, null])
  expect(read('live', {})?.name).toBe('')
  expect(read('live', { name: '' }, true)).toBeNull()
})

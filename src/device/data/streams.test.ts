/*
 * Checks the catalogue queries against a real test store. The tests fill it through a catalogue
 * writer, call the query functions with the store's connection, and compare the names, kinds or
 * flags that come back. Importing also puts the stored ids into the item objects passed in, so
 * tests can look up `list[0].id` once the import is done. Several tests import a second time,
 * because ids change with a new list while addresses stay.
 */
import { expect, onTestFinished, test } from 'vitest'
import { additionalInfo, newProvider, newStreamItem, type StreamItem } from '../../core/catalog'
import type { LatestAdditionsRequest } from './api'
import { CatalogWriter } from './catalogWriter'
import { markFavoriteStreams, setStreamFavorite } from './favorites'
import { findLatestAdditions } from './latestAdditions'
import { items, openTestStore } from './store.fixture'
import { storeItems } from './storeItems.fixture'
import * as streams from './streams'

/**
 * Imports the list as the whole catalogue of the test provider and hands back the writer, so that
 * a test can replace the list later. The writer is closed when the test finishes, even if an
 * assertion fails.
 */
async function storeWith(list: StreamItem[]) {
  const store = await openTestStore()
  const writer = new CatalogWriter(store.storeOptions)
  onTestFinished(() => writer.close())
  await storeItems(writer.replaceCatalog(store.provider.id), list)
  return { ...store, providerId: store.provider.id, writer }
}

/**
 * The address is built from the name, so films with different names have different addresses, and
 * one made again under the same name counts as the same item in address lookups.
 */
const film = (name: string, fields: Partial<StreamItem> = {}) =>
  newStreamItem({ type: 'movie', name, url: `http://h/${name}`, categoryName: 'Cine', ...fields })

const namesOf = (list: StreamItem[]) => list.map(item => item.name)

// The four spellings make three groups, because 'Drama' and 'DRAMA ' differ only in case and a
// trailing space.
test('pages of all groups contain every item once, group by group', async () => {
  const list = Array.from({ length: 25 }, (_, i) =>
    film(`${i}`, { categoryName: ['Drama', 'acción', '', 'DRAMA '][i % 4]! }),
  )
  const { connection, providerId } = await storeWith(list)
  const pages: StreamItem[][] = []
  // With 25 items the pages hold 10, 10 and 5; the short page ends the loop. `after` is undefined
  // for the first page, which starts at the beginning.
  do {
    const after = pages.at(-1)?.at(-1)
    pages.push(streams.findStreamsPage(connection, { providerId, type: 'movie', limit: 10, after }))
  } while (pages.at(-1)!.length === 10)
  const all = pages.flat()
  expect(new Set(namesOf(all)).size).toBe(25)
  // Counts the places where a new group starts, including the first item, which has no
  // predecessor. Interleaved groups, or two spellings kept apart, would give more than three.
  const runs = all.filter((item, i) => item.categoryName !== all[i - 1]?.categoryName)
  expect(runs).toHaveLength(3)
})

test('paging continues at the same item after the list was replaced', async () => {
  const list = ['a', 'b', 'c', 'd'].map(name => film(name))
  const { connection, providerId, writer } = await storeWith(list)
  const request = { providerId, type: 'movie', limit: 2 } as const
  const [, b] = streams.findStreamsPage(connection, request)
  // The import gives all items new ids, so the old `b` can only be found again by its address. The
  // added film at the front must not shift the page.
  await storeItems(writer.replaceKind(providerId, 'movie'), [film('new'), ...list])
  expect(namesOf(streams.findStreamsPage(connection, { ...request, after: b }))).toEqual(['c', 'd'])
  // Now `b` is gone from the list. The page must be empty instead of starting over from the top.
  await storeItems(writer.replaceKind(providerId, 'movie'), [film('new')])
  expect(streams.findStreamsPage(connection, { ...request, after: b })).toEqual([])
})

// Case and outer spaces don't matter, also for accented letters, but 'dram' shows that a group
// must match as a whole. A blank group means no filter: the items then come group by group, which
// puts 'd' before 'b'.
test.each([
  ['Drama', ['a', 'c', 'd']],
  [' DRAMA', ['a', 'c', 'd']],
  ['ACCIÓN', ['b']],
  ['dram', []],
  [' ', ['a', 'c', 'd', 'b']],
])('returns the items in group "%s"', async (group, expected) => {
  const list = [
    film('a', { categoryName: 'Drama' }),
    film('b', { categoryName: 'Acción' }),
    film('c', { categoryName: 'drama ' }),
    film('d', { categoryName: 'Drama' }),
  ]
  const { connection, providerId } = await storeWith(list)
  expect(
    namesOf(streams.findStreamsPage(connection, { providerId, type: 'movie', group, limit: 10 })),
  ).toEqual(expected)
})

test('finds items by id and by address, but not by the ids of a replaced list', async () => {
  // The spaces around the first address test that stored addresses are trimmed before they are
  // compared. The series belongs to a different edition than the films.
  const list = [film('a', { url: ' http://h/a ' }), film('b'), film('c', { type: 'series' })]
  const { connection, providerId, writer } = await storeWith(list)
  const [a, b, c] = list.map(item => item.id)
  // Results follow the order of the requested ids, and the unknown 999 is left out without a gap.
  expect(namesOf(streams.getStreamsByIds(connection, [c!, 999, a!, b!]))).toEqual(['c', 'a', 'b'])
  expect(
    namesOf(streams.getStreamsInKeySet(connection, providerId, ['http://h/c', 'http://h/a', 'http://h/x'])),
  ).toEqual(['a', 'c'])

  // After the replacement the old id finds nothing, while the same address leads to the new item.
  await storeItems(writer.replaceCatalog(providerId), [film('a')])
  expect(streams.getStreamById(connection, a!)).toBeNull()
  expect(namesOf(streams.getStreamsInKeySet(connection, providerId, ['http://h/a']))).toEqual(['a'])
})

test('favourites are marked by address or by id', async () => {
  // Reads the store anew on each call. It uses `connection`, which is declared further down, so it
  // may only be called after that line has run.
  const favorites = () =>
    streams.getHomeSampleStreams(connection, providerId).flatMap(item => (item.isFavorite ? [item.name] : []))
  const list = [film('a'), film('b'), film('c')]
  const { connection, providerId } = await storeWith(list)
  // Only the address has a visible effect here: 'b' stays unmarked in both checks below.
  await markFavoriteStreams(connection, providerId, ['http://h/c', '12'])
  await setStreamFavorite(connection, list[0]!.id, true)
  expect(favorites()).toEqual(['a', 'c'])
  await setStreamFavorite(connection, list[0]!.id, false)
  expect(favorites()).toEqual(['c'])
})

// The series are imported first, yet the sample starts with live channels. It has 2 + 50 + 50
// items, while the counts are not capped.
test('the sample contains up to fifty items of each kind', async () => {
  const { connection, providerId } = await storeWith([
    ...items(60, { type: 'series' }),
    ...items(70),
    ...items(2, { type: 'live' }),
  ])
  expect(streams.countStreamsByType(connection, providerId)).toEqual({ live: 2, movie: 70, series: 60 })
  const sample = streams.getHomeSampleStreams(connection, providerId)
  expect(sample.map(item => item.type)).toEqual([
    ...Array(2).fill('live'),
    ...Array(50).fill('movie'),
    ...Array(50).fill('series'),
  ])
})

test('combines all lists, with favourites first, then the newest items', async () => {
  const { connection, providerId, writer, providers } = await storeWith([film('a'), film('b'), film('c')])
  // This list is stored after the first one, so its items have higher ids and count as newer.
  const other = await providers.save(newProvider({ isM3u: true, name: 'Otra' }, 1))
  await storeItems(writer.replaceCatalog(other.id), [film('d'), film('e'), film('f')])
  await markFavoriteStreams(connection, providerId, ['http://h/a'])
  await markFavoriteStreams(connection, other.id, ['http://h/d'])
  const newest = (limit: number) => namesOf(streams.findNewestStreams(connection, 'movie', limit))
  // Both favourites come first, the newer one leading, then the rest by descending id. 'c' and 'b'
  // no longer fit within four.
  expect(newest(4)).toEqual(['d', 'a', 'f', 'e'])
  expect(newest(1)).toEqual(['d'])
  expect(newest(9)).toHaveLength(6)
})

test('returns the latest additions once each, then items from the end of the list', async () => {
  // The time is stored as text inside the extras. The logo is set by default, because an item
  // without one is ranked behind the others.
  const added = (name: string, time: number, fields = {}) =>
    film(name, {
      logo: 'http://h/p.jpg',
      additionalInfoJson: JSON.stringify({ added: `${time}` }),
      ...fields,
    })
  const { connection, providerId } = await storeWith([
    added('Norte (2020)', 300),
    added('Norte 2021', 250),
    added('Faro', 100, { categoryName: 'ES | DRAMA' }),
    added('4K-ES - Norte (2020)', 200),
    added('Norte (2021) HD', 190),
    added('Oeste.2019.720p.WEBRip.x264.mkv', 60),
    added('Oeste 4K', 55),
    added('Norte (1987)', 50),
    added('Norte', 40),
    added('Sur (UK)', 30),
    added('Sur (US)', 20),
    added('Este S01 E02', 15),
    added('Este S01 E01', 14),
    added('Costa, 1985 (2022)', 12),
    added('Costa, 1985', 11),
    added('Sin cartel', 400, { logo: null }),
    added('XXX', 500, { isAdultContent: true }),
    film('Antes', { logo: 'http://h/p.jpg', categoryName: 'DE - Dramas' }),
    film('Luego', { logo: 'http://h/p.jpg', categoryName: 'ES | CINE' }),
  ])
  const found = async (wish: Partial<LatestAdditionsRequest>) => {
    const everything = { providerId, type: 'movie', limit: 12, filter: { include: [], exclude: [] } } as const
    return (await findLatestAdditions(connection, { ...everything, ...wish })).map(({ name }) => name)
  }
  // Later copies drop out: '4K-ES - Norte (2020)' repeats the first title, and plain 'Norte' adds
  // nothing to the dated ones. Different years or countries stay apart, as with 1987 or UK and US.
  // Items without a time follow from the end of the list, so 'Luego' precedes 'Antes'. 'Sin
  // cartel' comes last despite its time of 400, and the adult item is missing despite its 500.
  expect(await found({})).toEqual([
    'Norte (2020)',
    'Norte 2021',
    'Faro',
    'Oeste.2019.720p.WEBRip.x264.mkv',
    'Norte (1987)',
    'Sur (UK)',
    'Sur (US)',
    'Este S01 E02',
    'Costa, 1985 (2022)',
    'Luego',
    'Antes',
    'Sin cartel',
  ])
  expect(await found({ limit: 1 })).toEqual(['Norte (2020)'])
  expect(await found({ type: 'series' })).toEqual([])
  // The filter goes by the group's name, in any case: '4K-ES - Norte (2020)' has the tag only in
  // its title and isn't returned.
  expect(await found({ filter: { include: ['es'], exclude: [] } })).toEqual(['Faro', 'Luego'])
  // 'Faro' is in a drama group too, but its ES tag excludes it. 'drama' also matches the longer
  // word 'Dramas'.
  expect(await found({ filter: { include: [], exclude: ['ES'] }, called: ['drama'] })).toEqual(['Antes'])
})

test('orders an account’s additions by their numbers if it gives no dates', async () => {
  // Chosen so that neither the list's order, nor its reverse, nor sorting the numbers as text
  // gives the expected 12, 9, 7.
  const numbers = [7, 12, 9]
  const { connection, providerId } = await storeWith(
    numbers.map(number =>
      film(`Serie ${number}`, { type: 'series', url: `http://h/series/@1:user/@1:password/${number}.ts` }),
    ),
  )
  const filter = { include: [], exclude: [] }
  const latest = await findLatestAdditions(connection, { providerId, type: 'series', limit: 9, filter })
  expect(namesOf(latest)).toEqual(['Serie 12', 'Serie 9', 'Serie 7'])
})

test('adds new extras to the old ones', async () => {
  const list = [film('a', { additionalInfoJson: '{"plot":"x","tmdb_id":"1"}' })]
  const { connection } = await storeWith(list)
  // The new `tmdb_id` replaces the old one, while `plot` must survive.
  await streams.mergeStreamExtras(connection, list[0]!.id, { tmdb_id: '2' })
  // The store holds a single item; an id that finds none must be ignored without an error.
  await streams.mergeStreamExtras(connection, 12, { tmdb_id: '2' })
  expect(additionalInfo(streams.getStreamById(connection, list[0]!.id)!)).toEqual({ plot: 'x', tmdb_id: '2' })
})

// The 2100 extra items make the scan go beyond its first page of 2000, and none of them may be
// counted as changed.
test('removes adult flags based on a weak word, and adds missing ones', async () => {
  const { connection, providerId } = await storeWith([
    film('Hot Radio', { isAdultContent: true }),
    film('Plain', { isAdultContent: true }),
    film('Film', { additionalInfoJson: '{"plot":"xxx"}' }),
    ...items(2100, { name: 'Film' }),
  ])
  // One flag is removed from 'Hot Radio' and one is added to the film whose plot has the word.
  // 'Plain' keeps its flag, since no weak word explains it.
  expect(await streams.reclassifyAdultFlags(connection, providerId)).toBe(2)
  const [hot, plain, marked] = streams.findStreamsPage(connection, { providerId, type: 'movie', limit: 3 })
  expect([hot, plain, marked].map(item => item!.isAdultContent)).toEqual([false, true, true])
})

import { readdirSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, onTestFinished, test, vi } from 'vitest'
import { type NewStreamItem, newStreamItem, type StreamItem } from '../../core/catalog'
import { CatalogWriter } from './catalogWriter'
import { DataService } from './dataService'
import { openTestStore } from './store.fixture'
import { storeItems } from './storeItems.fixture'
import { makeTitleKeys } from './titleKeys'
import { Titles } from './titles'

const item = (type: 'live' | 'movie' | 'series', name: string, fields: Partial<NewStreamItem> = {}) =>
  newStreamItem({ type, name, url: `http://h/${type}/${name}`, categoryName: 'Cine', ...fields })

const list = [
  item('movie', 'The Matrix HD'),
  item('movie', 'ES: The Matrix (1999) 4K', { categoryName: 'UHD', qualityTag: '4K' }),
  item('movie', 'The Matrix (1999)'),
  item('movie', 'Matrix Reloaded (2003) 4K'),
  item('movie', 'Amélie'),
  item('series', 'Dark - S01E02'),
  item('series', 'Netflix | Dark'),
  item('series', 'Dark Matter'),
  item('live', 'Dark'),
]

async function openTitles(items = list) {
  const { connection, provider, storeOptions } = await openTestStore()
  const writer = new CatalogWriter(storeOptions)
  onTestFinished(() => writer.close())
  const replace = async (items: StreamItem[]) => {
    await storeItems(writer.replaceCatalog(provider.id), items)
    await writer.settled()
  }
  await replace(items)
  const titles = new Titles(connection)
  const match = async (type: 'movie' | 'series', names: string[], year?: number, groups?: string[]) => {
    const [found] = await titles.match({ providerId: provider.id, type, titles: [{ names, year }], groups })
    return found!.map(item => item.name)
  }
  return { titles, match, replace, writer, connection, providerId: provider.id }
}

test('looks up many titles in one call, and returns the copies of each, best first', async () => {
  const { titles, match, providerId } = await openTitles()
  const wanted = [['Matrix', 'The Matrix'], ['amelie'], ['Casablanca'], []]
  const found = await titles.match({
    providerId,
    type: 'movie',
    titles: wanted.map(names => ({ names, year: 1999 })),
  })
  expect(found.map(items => items.map(({ name }) => name))).toEqual([
    ['ES: The Matrix (1999) 4K', 'The Matrix (1999)', 'The Matrix HD'],
    ['Amélie'],
    [],
    [],
  ])
  expect(await match('movie', ['The Matrix'], 1999, [' cine'])).toEqual([
    'The Matrix (1999)',
    'The Matrix HD',
  ])
  expect(await match('series', ['Dark'], 2017)).toEqual(['Netflix | Dark', 'Dark - S01E02'])
  expect(await match('movie', ['Dark'])).toEqual([])
})

test('returns the best copy in the language that the viewer wants, if there is one', async () => {
  const { titles, providerId } = await openTitles([
    item('movie', 'Dune (2021) 4K', { categoryName: 'FR | UHD', qualityTag: '4K' }),
    item('movie', 'ES - Dune (2021) SD', { qualityTag: 'SD' }),
    item('movie', 'ES - Dune (2021) HD', { qualityTag: 'HD' }),
    item('movie', 'FR - Heat (1995)'),
  ])
  const found = await titles.best({
    providerId,
    type: 'movie',
    titles: [{ names: ['Dune'] }, { names: ['Heat'] }],
    languages: ['ES'],
  })
  expect(found.map(film => film?.name)).toEqual(['ES - Dune (2021) HD', 'FR - Heat (1995)'])
})

test('returns the episodes of a series in order, each in its best quality first', async () => {
  const names = ['Dark S02E01 4K', 'Dark S00E01 4K', 'Dark S01E02 4K', 'Dark S01E01', 'Dark S01E01 FHD']
  const { match } = await openTitles(names.map(name => item('series', name)))
  expect(await match('series', ['Dark'], 2017)).toEqual([
    'Dark S01E01 FHD',
    'Dark S01E01',
    'Dark S01E02 4K',
    'Dark S02E01 4K',
    'Dark S00E01 4K',
  ])
})

test('makes the keys of an older list when a title is looked up', async () => {
  const { match, connection } = await openTitles()
  connection.run('DELETE FROM TitleKey')
  connection.run('UPDATE Edition SET titleKeyVersion = 0')
  expect(await Promise.all([match('movie', ['Amélie']), match('movie', ['Amélie'])])).toEqual([
    ['Amélie'],
    ['Amélie'],
  ])
})

test.each([
  ['another import', 'current', ['Heat (1995)']],
  ['a deletion', 'retired', []],
])('a lookup interrupted by %s returns what is there afterwards', async (_, state, left) => {
  const { writer, connection, providerId } = await openTitles()
  await writer.replaceKind(providerId, 'movie').put([item('movie', 'Heat (1995)')])
  const makeKeys = (edition: number) => {
    // Reads the names before it returns, but stores the keys later.
    const isMade = makeTitleKeys(connection, edition)
    connection.run(`UPDATE Edition SET state = 'retired' WHERE id = ? AND type = 1`, edition)
    connection.run(`UPDATE Edition SET state = ? WHERE state = 'written'`, state)
    return isMade
  }
  const titles = new Titles(
    connection,
    vi.fn(edition => makeTitleKeys(connection, edition)).mockImplementationOnce(makeKeys),
  )
  const [found] = await titles.match({ providerId, type: 'movie', titles: [{ names: ['Heat'] }] })
  expect(found!.map(({ name }) => name)).toEqual(left)
  expect(connection.all('SELECT itemNumber FROM TitleKey')).toHaveLength(left.length)
})

test('a new list replaces the keys of the old one', async () => {
  const { match, replace, connection } = await openTitles()
  await replace([item('movie', 'Heat (1995)'), item('live', 'x')])
  expect([await match('movie', ['Heat']), await match('movie', ['Amélie'])]).toEqual([['Heat (1995)'], []])
  expect(connection.get('SELECT count(*) AS count FROM TitleKey')).toEqual({ count: 1 })
})

test('deletes the files in which earlier versions stored titles', async () => {
  const { connection, secrets, storeOptions } = await openTestStore()
  const data = new DataService(connection, secrets, storeOptions.documents)
  for (const name of ['title_index_1.json', 'title_table_12.bin', 'cat_cache_1.json'])
    writeFileSync(join(storeOptions.documents, name), '[]')
  await data.runDatabaseMigrations()
  const left = readdirSync(storeOptions.documents).filter(name => !name.startsWith('telvane'))
  expect(left).toEqual(['cat_cache_1.json'])
})

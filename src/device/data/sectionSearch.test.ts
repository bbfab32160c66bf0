import { expect, test } from 'vitest'
import { newStreamItem, type StreamType } from '../../core/catalog'
import { CatalogWriter } from './catalogWriter'
import { searchSection } from './sectionSearch'
import { openTestStore } from './store.fixture'
import { storeItems } from './storeItems.fixture'

const names: [StreamType, string, string?][] = [
  ['movie', 'The Matrix (1999)'],
  ['movie', 'Matrix Reloaded'],
  ['movie', 'Up (2009)'],
  ['series', 'Dark - S01E02'],
  ['live', 'Canal HD Uno'],
  ['live', 'Canal Uno UHD', 'UHD'],
]

async function openSearch() {
  const { connection, provider, storeOptions } = await openTestStore()
  const writer = new CatalogWriter(storeOptions)
  const items = names.map(([type, name, qualityTag]) =>
    newStreamItem({ type, name, qualityTag, url: `http://h/${name}`, categoryName: 'Cine' }),
  )
  await storeItems(writer.replaceCatalog(provider.id), items)
  await writer.close()
  return (type: StreamType, search: string, favoriteKeys?: string[], limit = 10) =>
    searchSection(connection, { providerId: provider.id, type, search, limit, favoriteKeys })
}

test.each<[StreamType, string, string[]]>([
  ['movie', 'matri', ['The Matrix (1999)', 'Matrix Reloaded']],
  ['movie', 'up', ['Up (2009)']],
  ['live', 'canál uno', ['Canal Uno UHD', 'Canal HD Uno']],
  ['live', ' ', []],
  ['series', 'matrix', []],
])('searching %s for "%s"', async (type, search, expected) => {
  const find = await openSearch()
  expect(find(type, search).map(item => item.name)).toEqual(expected)
})

test('a search among favourites accepts old and new keys and stops at its limit', async () => {
  const find = await openSearch()
  const all = find('movie', 'matrix')
  const favoriteKeys = [String(all[0]!.id), all[1]!.url]
  expect(find('movie', 'matrix', favoriteKeys)).toEqual(all)
  expect(find('movie', 'matrix', favoriteKeys.slice(1))).toEqual(all.slice(1))
  expect(find('movie', 'matrix', favoriteKeys, 1)).toEqual(all.slice(0, 1))
})

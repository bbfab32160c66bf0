import { readFileSync, rmSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { newStreamItem, type StreamItem } from '../../core/catalog'
import type { ManualClock } from '../../core/clock'
import { seededRandom } from '../../core/random'
import { matchCatalogMovies } from '../../core/titles/match'
import { CatalogWriter } from './catalogWriter'
import { openTestStore } from './store.fixture'
import { storeItems } from './storeItems.fixture'
import { TitleMatcher } from './titleMatcher'
import { Titles } from './titles'
import { comparedTitle, TitleTableBuilder } from './titleTable'

const item = (type: 'live' | 'movie' | 'series', name: string, fields: Partial<StreamItem> = {}) =>
  newStreamItem({ type, name, url: `http://h/${type}/${name}`, categoryName: 'Cine', ...fields })

const list = [
  item('movie', 'The Matrix (1999)'),
  item('movie', 'ES: The Matrix 4K', { categoryName: 'UHD', qualityTag: '4K' }),
  item('movie', 'Matrix Reloaded'),
  item('movie', 'Amélie'),
  item('movie', 'Up (2009)'),
  item('movie', 'Supergirl'),
  item('series', 'Dark - S01E02'),
  item('series', 'Netflix | Dark'),
  item('series', 'Dark Matter'),
  item('live', 'Canal HD Uno'),
  item('live', 'Canal Uno UHD', { qualityTag: 'UHD' }),
  item('live', 'La Sexta'),
]

async function openTitles(items = list) {
  const { connection, provider, storeOptions } = await openTestStore()
  const writer = new CatalogWriter(storeOptions)
  onTestFinished(() => writer.close())
  const replace = async (items: StreamItem[]) => {
    await storeItems(writer.replaceCatalog(provider.id), items)
    await writer.finishImport(provider.id)
    await writer.settled()
  }
  await replace(items)
  const indexFile = join(storeOptions.documents, `title_index_${provider.id}.json`)
  const tableFile = join(storeOptions.documents, `title_table_${provider.id}.bin`)
  const newTitles = () => new Titles(connection, storeOptions.documents)
  return {
    titles: newTitles(),
    newTitles,
    replace,
    indexFile,
    tableFile,
    connection,
    providerId: provider.id,
  }
}

const namesOf = (items: StreamItem[]) => items.map(item => item.name)

test('many titles are looked up at once, the best copy of a film first', async () => {
  const { titles, providerId } = await openTitles()
  const found = await titles.match({
    providerId,
    type: 'movie',
    titles: ['The Matrix', 'amelie', 'Casablanca', '  '],
  })
  expect(found.map(namesOf)).toEqual([['ES: The Matrix 4K', 'The Matrix (1999)'], ['Amélie'], [], []])
  const inGroup = await titles.match({ providerId, type: 'movie', titles: ['The Matrix'], groups: [' cine'] })
  expect(inGroup.map(namesOf)).toEqual([['The Matrix (1999)']])
  const [series] = await titles.match({ providerId, type: 'series', titles: ['Dark'] })
  expect(namesOf(series!)).toEqual(['Dark - S01E02', 'Netflix | Dark', 'Dark Matter'])
})

test.each<['live' | 'movie' | 'series', string, string[]]>([
  ['movie', 'matri', ['ES: The Matrix 4K', 'The Matrix (1999)', 'Matrix Reloaded']],
  ['movie', 'up', ['Up (2009)']],
  ['movie', 'su', ['Supergirl']],
  ['live', 'canal uno', ['Canal Uno UHD', 'Canal HD Uno']],
  ['live', 'canál', ['Canal Uno UHD', 'Canal HD Uno']],
  ['live', ' ', []],
  ['series', 'matrix', []],
])('searching %s for "%s"', async (type, search, expected) => {
  const { titles, providerId } = await openTitles()
  expect(namesOf(await titles.searchSection({ providerId, type, search, limit: 10 }))).toEqual(expected)
})

test('a search among favourites accepts old and new keys and stops at its limit', async () => {
  const { titles, providerId } = await openTitles()
  const search = { providerId, type: 'movie', search: 'matrix', limit: 10 } as const
  const all = await titles.searchSection(search)
  const favoriteKeys = [String(all[1]!.id), all[2]!.url]
  expect(await titles.searchSection({ ...search, favoriteKeys })).toEqual(all.slice(1))
  expect(await titles.searchSection({ ...search, favoriteKeys, limit: 1 })).toEqual(all.slice(1, 2))
})

test('a search does not wait for titles that are still being prepared', async () => {
  const { connection, indexFile, providerId } = await openTitles()
  const titles = new Titles(connection, dirname(indexFile), () => new Promise(() => {}))
  const found = titles.searchSection({ providerId, type: 'movie', search: 'matrix', limit: 10 })
  await (connection.clock as ManualClock).advanceSettled(300)
  expect(namesOf(await found)).toEqual(['The Matrix (1999)', 'ES: The Matrix 4K', 'Matrix Reloaded'])
})

test('the file of titles is used when it fits the store, and never when it does not', async () => {
  const { newTitles, titles, replace, indexFile, tableFile, providerId } = await openTitles()
  const lookUp = async (titles: Titles) => {
    rmSync(tableFile, { force: true })
    const [found] = await titles.match({ providerId, type: 'movie', titles: ['Heat'] })
    return namesOf(found!)
  }
  expect(await lookUp(titles)).toEqual([])
  const old = readFileSync(indexFile, 'utf8')
  expect(JSON.parse(old)[0]).toEqual({ id: list[0]!.id, n: 'The Matrix (1999)', t: 1 })

  writeFileSync(indexFile, old.replace('Supergirl', 'Heat'))
  expect(await lookUp(newTitles())).toEqual(['Supergirl'])

  await replace([...list.slice(1), item('movie', 'Heat')])
  expect(await lookUp(titles)).toEqual(['Heat'])
  for (const text of [old, '[{"id":1', '[{"id":"1","n":"x","t":1}]', '{}']) {
    writeFileSync(indexFile, text)
    expect(await lookUp(newTitles())).toEqual(['Heat'])
  }
  await replace([item('live', 'x')])
  expect(readFileSync(indexFile, 'utf8')).toBe('[]')
})

test('prepared titles are kept for the next start, as long as they are of this catalog', async () => {
  const { newTitles, connection, indexFile, tableFile, providerId } = await openTitles()
  const isFound = async () => {
    const [found] = await newTitles().match({ providerId, type: 'movie', titles: ['Supergirl'] })
    return found!.length > 0
  }
  expect(await isFound()).toBe(true)
  const kept = readFileSync(tableFile)
  // Nobody renames stored items: it shows what is looked at.
  connection.run(`UPDATE StreamItem SET name = 'Superhero' WHERE name = 'Supergirl'`)
  rmSync(indexFile)
  expect(await isFound()).toBe(true)

  writeFileSync(tableFile, kept.subarray(0, kept.length / 2))
  expect(await isFound()).toBe(false)
  writeFileSync(tableFile, kept)
  expect(await isFound()).toBe(true)
  connection.run('UPDATE IptvProvider SET createdAt = createdAt + 1')
  expect(await isFound()).toBe(false)
})

test('the quick way finds what comparing with every title finds', () => {
  const random = seededRandom(7)
  const words = 'a el la de Luna Lunar Sol Solar Noche Mar Marte X 1984 Ártica'.split(' ')
  const word = () => words[Math.floor(random() * words.length)]
  const items = Array.from({ length: 600 }, (_, id) => {
    return { id, name: Array.from({ length: 1 + Math.floor(random() * 4) }, word).join(' ') }
  })
  const builder = new TitleTableBuilder('movie')
  for (const { id, name } of items) builder.add(id, name)
  const matcher = new TitleMatcher('movie', builder.build())
  for (const { name } of items.slice(0, 200)) {
    const title = comparedTitle('movie', name)
    const alike = matchCatalogMovies(name, items)
    // What only ends inside a word may be missed: "Luna" for "Lunar eclipse".
    const endsInsideWord = (other: string) => title.includes(other) && !` ${title} `.includes(` ${other} `)
    const needed = alike.filter(item => !endsInsideWord(comparedTitle('movie', item.name)))
    const found = new Set(matcher.similarTo(name).map(match => match.item))
    expect(
      needed.filter(item => !found.has(item.id)),
      name,
    ).toEqual([])
    expect(
      alike.filter(item => found.has(item.id)),
      name,
    ).toHaveLength(found.size)
  }
})

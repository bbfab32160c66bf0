import { expect, test } from 'vitest'
import { numbered, openCatalog } from '../../data/catalog.fixture'
import { pickFavoriteGroupItems } from './pickFavoriteGroupItems'

async function openLibrary() {
  const { catalog, data, addProvider, store } = await openCatalog()
  const { id } = await addProvider('Casa')
  await store(id, 'movie', [
    ...numbered('Varia', 600),
    ...numbered('Drama', 30, { categoryName: ' Drama ' }),
    { name: 'Terror', categoryName: 'Terror' },
  ])
  await catalog.activateProvider(id)
  const filter = { include: [], exclude: [] }
  return async (groups: string[], day = 14) => {
    const lists = { favoriteGroupsOf: () => groups, filterOf: () => filter }
    const items = await pickFavoriteGroupItems(
      { lists, catalog, device: { data } },
      'movie',
      new Date(2026, 2, day),
    )
    return items.map(({ name }) => name)
  }
}

test('picks come from the favourite groups, however far down the list, and stay the same all day', async () => {
  const pick = await openLibrary()
  const picks = await pick(['Drama'])
  expect(picks).toHaveLength(20)
  expect(picks.every(name => name.startsWith('Drama'))).toBe(true)
  expect(await pick(['Drama'])).toEqual(picks)
  expect(await pick(['Drama'], 15)).not.toEqual(picks)
  expect(await pick(['Terror'])).toEqual(['Terror'])
  expect(await pick(['terror', 'Drama'])).not.toContain('Terror')
})

test('empty favourite groups give picks from the whole list, no groups give none', async () => {
  const pick = await openLibrary()
  expect(await pick(['Ya no está'])).toHaveLength(20)
  expect(await pick([])).toEqual([])
})

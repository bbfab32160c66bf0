import { expect, test } from 'vitest'
import { numbered, openCatalog } from './catalog.fixture'

const names = (items: readonly { name: string }[]) => items.map(({ name }) => name)

test('a section is paged through to its end', async () => {
  const { catalog, store, provider } = await openCatalog()
  await store(provider.id, 'live', numbered('Canal', 130))
  await catalog.syncFromDatabase()
  const { live } = catalog.sections
  await live.bootstrap()
  expect(names(live.items)).toEqual(names(numbered('Canal', 60)))
  await live.loadMore()
  await live.loadMore()
  expect(names(live.items)).toEqual(names(numbered('Canal', 130)))
  expect(live.hasMore).toBe(false)
})

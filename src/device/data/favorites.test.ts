import { expect, onTestFinished, test } from 'vitest'
import { CatalogWriter } from './catalogWriter'
import { setStreamFavorite } from './favorites'
import { items, openTestStore } from './store.fixture'
import { storeItems } from './storeItems.fixture'
import { getHomeSampleStreams } from './streams'

test('what is marked while the new items arrive is marked among them, and what is no longer marked isn’t', async () => {
  const { connection, provider, storeOptions } = await openTestStore()
  const writer = new CatalogWriter(storeOptions)
  onTestFinished(() => writer.close())
  const films = (day: number) =>
    items(3).map(film => ({ ...film, url: `http://h/${day}/${encodeURIComponent(film.name)}` }))
  const sample = () => getHomeSampleStreams(connection, provider.id)
  await storeItems(writer.replaceKind(provider.id, 'movie'), films(1))
  const [first, second] = sample()
  await setStreamFavorite(connection, first!.id, true)
  const arriving = writer.replaceKind(provider.id, 'movie')
  await arriving.put(films(2))
  await setStreamFavorite(connection, first!.id, false)
  await setStreamFavorite(connection, second!.id, true)
  await arriving.finish()
  expect(sample().filter(film => film.isFavorite)).toMatchObject([
    { name: second!.name, url: films(2)[1]!.url },
  ])
})

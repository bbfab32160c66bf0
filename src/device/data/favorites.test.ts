/*
 * Imports a provider's list, changes marks or progress, then imports a variant with other names or
 * addresses, to check that favourites and watch progress stay with the right title. Items read
 * before an import are kept in variables, because their ids belong to the earlier edition
 * afterwards.
 */
import { expect, onTestFinished, test } from 'vitest'
import type { StreamItem } from '../../core/catalog'
import { CatalogWriter } from './catalogWriter'
import { findItemsToday } from './FollowedItems'
import { setStreamFavorite } from './favorites'
import { items, openTestStore } from './store.fixture'
import { storeItems } from './storeItems.fixture'
import { getHomeSampleStreams } from './streams'
import { getResumeProgress, saveWatchProgress } from './watchHistory'

test('respects favourites marked or unmarked while the new items arrive', async () => {
  const { connection, provider, storeOptions } = await openTestStore()
  const writer = new CatalogWriter(storeOptions)
  onTestFinished(() => writer.close())
  // The day is part of the address, so the second import changes each address and keeps the names.
  const films = (day: number) =>
    items(3).map(film => ({ ...film, url: `http://h/${day}/${encodeURIComponent(film.name)}` }))
  const sample = () => getHomeSampleStreams(connection, provider.id)
  await storeItems(writer.replaceKind(provider.id, 'movie'), films(1))
  const [first, second] = sample()
  await setStreamFavorite(connection, first!.id, true)
  const arriving = writer.replaceKind(provider.id, 'movie')
  // The new items are stored, but the old edition is still current, so the next two changes go to
  // its rows. `finish` must use the marks as they are by then: with those from before `put`, the
  // first film would come back marked and the second unmarked.
  await arriving.put(films(2))
  await setStreamFavorite(connection, first!.id, false)
  await setStreamFavorite(connection, second!.id, true)
  await arriving.finish()
  // The middle item was just read from the new edition; `undefined` is the expected answer for one
  // that is already up to date.
  const today = findItemsToday(connection, [first!, sample()[0]!, second!])
  expect(today.map(film => film?.url)).toEqual([films(2)[0]!.url, undefined, films(2)[1]!.url])
  expect(sample().filter(film => film.isFavorite)).toMatchObject([
    { name: second!.name, url: films(2)[1]!.url },
  ])
})

test('a channel renamed for an event stays at its address, although others still have its old name', async () => {
  const { connection, provider, storeOptions } = await openTestStore()
  const writer = new CatalogWriter(storeOptions)
  onTestFinished(() => writer.close())
  const replace = async (...names: string[]) => {
    const channels = names.map((name, i) => ({
      ...items(1, { type: 'live' })[0]!,
      name,
      url: `http://h/${i}.ts`,
    }))
    await storeItems(writer.replaceKind(provider.id, 'live'), channels)
    return getHomeSampleStreams(connection, provider.id)
  }
  const before = await replace('Evento', 'Evento', 'Evento')
  const now = await replace('Evento', 'Copa: la final', 'Evento')
  // Addresses follow the position, so the renamed channel keeps number 1. Matching by name first
  // could send it to one of the two still called "Evento".
  expect(findItemsToday(connection, before)).toEqual(now)
})

test('a film that was missing for a while keeps its mark and progress, and its neighbour doesn’t get them', async () => {
  const { connection, provider, storeOptions } = await openTestStore()
  const writer = new CatalogWriter(storeOptions)
  onTestFinished(() => writer.close())
  /**
   * Imports these films. Their addresses are numbered in order, so if a film is left out, the next one gets its
   * address.
   */
  const replace = (...names: string[]) =>
    storeItems(
      writer.replaceKind(provider.id, 'movie'),
      names.map((name, i) => ({ ...items(1)[0]!, name, url: `http://h/${i}.mkv` })),
    )
  await replace('Norte', 'Sur', 'Este')
  const [, film] = getHomeSampleStreams(connection, provider.id)
  await setStreamFavorite(connection, film!.id, true)
  const { url: streamId, name, type } = film!
  const watched = { providerId: provider.id, streamId, name, type, position: 60, duration: 100 }
  await saveWatchProgress(connection, watched)

  /** The names of favourites, and of films that can be resumed. */
  const known = () => {
    const list = getHomeSampleStreams(connection, provider.id)
    const keys = list.map(({ url }) => url)
    const begun = getResumeProgress(connection, keys, provider.id).map(({ key }) => key)
    const namesOf = (isKnown: (item: StreamItem) => boolean) => list.filter(isKnown).map(item => item.name)
    return [namesOf(({ isFavorite }) => isFavorite), namesOf(({ url }) => begun.includes(url))]
  }
  // "Este" moves up to number 1, the address under which "Sur" was marked and watched, and must
  // not inherit either.
  await replace('Norte', 'Este')
  expect(known()).toEqual([[], []])
  await replace('Norte', 'Este')
  // After two imports without it, "Sur" returns at number 3 while "Norte" holds its old number 1,
  // so its address can't identify it.
  await replace('Nuevo', 'Norte', 'Este', 'Sur')
  expect(known()).toEqual([['Sur'], ['Sur']])
})

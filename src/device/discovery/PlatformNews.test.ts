/*
 * Checks the daily titles through the whole service, with a fixture that supplies the clock, the
 * responses and the preferences. `asked` returns the requests made since it was last called, so a
 * bare call just clears the list.
 */
import { expect, test } from 'vitest'
import { startDiscovery } from './discovery.fixture'
import { pageOfDay } from './PlatformNews'

const hours = (count: number) => count * 3_600_000

test('a platform has the same titles all day, even after a restart, and others after midnight', async () => {
  const { discovery, asked, clock, startAgain } = await startDiscovery()
  const [news, same] = await Promise.all([
    discovery.loadPlatformNewsDaily(8, 'ES'),
    discovery.loadPlatformNewsDaily(8, 'ES'),
  ])
  expect(same).toEqual(news)
  expect(news).toHaveLength(18)
  expect(new Set(news.slice(0, 12).map(({ media_type }) => media_type)).size).toBe(2)
  const page = pageOfDay(clock.now())
  // Sorted, because films and series are requested at the same time.
  expect(asked().sort()).toEqual([
    `/discover/movie?KEY&language=es-ES&page=${page}&with_watch_providers=8&watch_region=ES&sort_by=popularity.desc`,
    `/discover/tv?KEY&language=es-ES&page=${page}&with_watch_providers=8&watch_region=ES&sort_by=popularity.desc`,
  ])
  // Three hours later it must still be the same date, and one more hour must pass midnight, so the
  // fixture's clock has to start between 20:00 and 21:00.
  clock.advance(hours(3))
  // The new service has an empty cache and reads the preferences. "es" finds the entry of "ES"
  // because the region is upper-cased in the key.
  expect(await startAgain().loadPlatformNewsDaily(8, 'es')).toEqual(news)
  expect(asked()).toEqual([])
  clock.advance(hours(1))
  expect(await discovery.loadPlatformNewsDaily(8, 'ES')).not.toEqual(news)
  expect(asked()).toHaveLength(2)
})

test('titles that could not be loaded aren’t kept for the day, nor those in another language', async () => {
  const { discovery, world, asked, startAgain, preferences } = await startDiscovery()
  const goOnline = world.spoil('/discover', { hangUp: true })
  expect(await discovery.loadPlatformNewsDaily(8, 'ES')).toEqual([])
  expect(preferences.keys()).toEqual([])
  goOnline()
  const spanish = await discovery.loadPlatformNewsDaily(8, 'ES')
  expect(spanish).toHaveLength(18)
  asked()
  const english = await startAgain('en-GB').loadPlatformNewsDaily(8, 'ES')
  // The shuffle is seeded with date and place, not language, so the order is the same.
  expect(english.map(({ id }) => id)).toEqual(spanish.map(({ id }) => id))
  expect(english[0]!.title).not.toBe(spanish[0]!.title)
  // A missing language is accepted, but the numeric id isn't text, so the entry is ignored and the
  // titles are loaded again.
  await preferences.set('novedades_daily_v1_ES_8', '{"date":"2026-03-14","items":[{"id":1}]}')
  expect(await startAgain().loadPlatformNewsDaily(8, 'ES')).toEqual(spanish)
})

// Times without a zone are local. January 6 is 5 days after January 1, 2024, so page 1 returns;
// December 31, 2023 is day -1, which gives page 5, not 0.
test.each([
  ['2024-01-01T00:00', 1],
  ['2024-01-05T23:59', 5],
  ['2024-01-06T00:00', 1],
  ['2024-07-01T00:30', 3],
  ['2023-12-31T12:00', 5],
])('at %s it is the turn of page %i', (time, page) => expect(pageOfDay(Date.parse(time))).toBe(page))

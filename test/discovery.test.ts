/*
 * Starts a simulated world and a player, then runs code against the player's device services
 * through `askDevice`. What that code returns comes back to the test and is checked there. Both
 * tests share one world and one player, so requests and stored data from the first are still there
 * in the second.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { askDevice } from './player'
import { startForViewer } from './viewer'
import { startWorld, type World } from './world'

let world: World
let player: Awaited<ReturnType<typeof startForViewer>>

beforeAll(async () => {
  world = await startWorld()
  // An account with characters that must be escaped in URLs.
  player = await startForViewer(world.messy.account, { env: world.environment })
})

afterAll(async () => {
  await player.stop()
  await world.close()
})

test('the player has a key for its metadata service, and a reloaded window requests nothing again', async () => {
  const look = () =>
    askDevice(player.address, async ({ discovery }) => ({
      hasKey: await discovery.hasMetadataKey(),
      films: await discovery.fetchTmdbList('trendingMoviesWeek'),
      details: await discovery.fetchTmdbDetails('series', 5019),
      news: await discovery.loadPlatformNewsDaily(8, 'ES'),
    }))
  const first = await look()
  expect(first).toMatchObject({ hasKey: true, details: { title: 'Puerto Ceniza' } })
  const picture = await fetch(first.films[0]!.poster_path)
  expect(picture.headers.get('content-type')).toContain('image/')
  // Taken after the picture was fetched, so a higher number later can come from nothing but the
  // second look.
  const asked = world.requests.length
  expect(await look()).toEqual(first)
  expect(world.requests).toHaveLength(asked)
})

test('finds the seasons and the metadata of a series in the user’s list', async () => {
  const { info, match, stored } = await askDevice(player.address, async ({ database, data, discovery }) => {
    await database.init()
    const [provider] = await data.getAllProviders()
    // The limit of 1 makes `series` hold the best known candidate at most, which the next lines
    // rely on.
    const request = { providerId: provider!.id, phrase: 'Puerto', limit: 1 }
    const [series] = (await data.searchItems(request)).series
    const info = await discovery.fetchXtreamSeriesInfo(series!.url)
    const match = await discovery.findTmdbMatch(series!)
    // Read after the match, because `findTmdbMatch` also saves the extras it found with the
    // stream.
    return { info, match, stored: await data.getStreamById(series!.id) }
  })
  expect(Object.keys(info!.seasons).length).toBeGreaterThan(0)
  expect(match!.tmdbId).toBe(5019)
  expect(JSON.parse(stored!.additionalInfoJson!)).toMatchObject(match!.extras)
})

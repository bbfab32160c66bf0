import { afterAll, beforeAll, expect, test } from 'vitest'
import { askDevice, startPlayer } from './player'
import { startWorld, type World } from './world'

let world: World
let player: Awaited<ReturnType<typeof startPlayer>>

beforeAll(async () => {
  world = await startWorld()
  player = await startPlayer({ env: world.environment })
})

afterAll(async () => {
  await player.stop()
  await world.close()
})

test('the player knows its metadata service, and a reloaded window asks it nothing again', async () => {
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
  const asked = world.requests.length
  expect(await look()).toEqual(first)
  expect(world.requests).toHaveLength(asked)
})

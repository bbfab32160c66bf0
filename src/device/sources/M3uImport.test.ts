import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { expect, onTestFinished, test } from 'vitest'
import type { IptvProvider, WatchProgressRecord } from '../../core/catalog'
import { openImports } from './imports.fixture'

/** Returns the address of a list whose films are on another server, numbered from 1. */
async function serveList(user: string, host: string, films: string[]): Promise<string> {
  const entries = films.map(
    (name, i) => `#EXTINF:-1 group-title="Cine",${name}\nhttp://${host}/movie/${user}/secret/${i + 1}.mp4`,
  )
  const server = createServer((_, response) => response.end(`#EXTM3U\n${entries.join('\n')}`)).listen(
    0,
    '127.0.0.1',
  )
  await new Promise(resolve => server.once('listening', resolve))
  onTestFinished(() => void server.close())
  return `http://127.0.0.1:${(server.address() as AddressInfo).port}/get.php?username=${user}&password=secret`
}

test.each([
  ['another provider', 'zoe', 'Peppa', []],
  ['its provider at a new server', 'ana', 'Dune 4K', ['Dune 4K']],
])('a playlist of %s has what was saved only where that is', async (_, user, name, saved) => {
  const { data, sources, addPlaylist, items } = openImports()
  const load = async ({ id }: IptvProvider) => {
    using playlist = (await sources.openPlaylist(id))!
    await playlist.download(() => {})
    await playlist.store()
  }
  const list = await addPlaylist(await serveList('ana', 'old.example', ['Dune', 'Alien']))
  await load(list)
  const [film] = await items(list, 'movie')
  await data.setStreamFavorite(film!.id, true)
  const watched = {
    providerId: list.id,
    streamId: film!.url,
    type: 'movie',
    name: 'Dune',
    position: 9,
    duration: 99,
  }
  await data.saveWatchProgress(watched as WatchProgressRecord)

  const address = await serveList(user, 'new.example', [name, 'Rambo'])
  await data.updateProvider(list.id, { m3uUrl: address })
  await load(list)
  const present = await items(list, 'movie')
  expect(present.filter(({ isFavorite }) => isFavorite).map(item => item.name)).toEqual(saved)
  const addresses = present.map(({ url }) => url)
  const history = await data.getRecentWatchHistory()
  expect(history.filter(({ streamId }) => addresses.includes(streamId)).map(record => record.name)).toEqual(
    saved,
  )
})

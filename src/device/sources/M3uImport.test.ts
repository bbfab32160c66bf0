import { createServer } from 'node:http'
import { createServer as createTlsServer } from 'node:https'
import type { AddressInfo } from 'node:net'
import { expect, onTestFinished, test, vi } from 'vitest'
import type { IptvProvider, WatchProgressRecord } from '../../core/catalog'
import { testCertificate, testKey } from '../platform/certificate.fixture'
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

const films = ['Dune', 'Alien', 'Heat']

test.each([
  ['another provider', 'ana', 'new.example', ['Peppa', 'Heat', 'Alien'], []],
  ['its provider, with a new user', 'zoe', 'old.example', ['Dune 4K', 'Alien', 'Heat'], ['Dune 4K']],
  ['its provider, at a new server', 'ana', 'new.example', ['Dune 4K', 'Alien', 'Heat'], ['Dune 4K']],
  ['its provider, with both', 'zoe', 'new.example', ['Dune 4K', 'Alien', 'Heat'], ['Dune 4K']],
])('what was saved in a playlist that now comes from %s', async (_, user, host, newFilms, saved) => {
  const { data, sources, addPlaylist, items } = openImports()
  const load = async ({ id }: IptvProvider) => {
    using playlist = (await sources.openPlaylist(id))!
    await playlist.download(() => {})
    await playlist.store()
  }
  const list = await addPlaylist(await serveList('ana', 'old.example', films))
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

  /** The favourites, and the films that can be resumed. */
  const known = async () => {
    const present = await items(list, 'movie')
    const begun = await data.getResumeProgress(
      present.map(({ url }) => url),
      list.id,
    )
    return {
      favorites: present.filter(({ isFavorite }) => isFavorite).map(({ name }) => name),
      begun: begun.map(({ key }) => present.find(({ url }) => url === key)!.name),
    }
  }
  await data.updateProvider(list.id, { m3uUrl: await serveList(user, host, newFilms) })
  // The second time, the new list is already stored.
  for (let day = 0; day < 2; day++) {
    await load(list)
    expect(await known()).toEqual({ favorites: saved, begun: saved })
  }
  await data.updateProvider(list.id, { m3uUrl: await serveList('ana', 'old.example', films) })
  await load(list)
  expect(await known()).toEqual({ favorites: ['Dune'], begun: ['Dune'] })
})

test.each([
  ['http', 'blocked', createServer()],
  ['https', 'noList', createTlsServer({ key: testKey, cert: testCertificate })],
])('a web page in place of a list or login, over %s', async (protocol, code, server) => {
  vi.stubEnv('NODE_TLS_REJECT_UNAUTHORIZED', '0')
  onTestFinished(() => void vi.unstubAllEnvs())
  server.on('request', (_request, response) => response.end('<!DOCTYPE html>')).listen(0, '127.0.0.1')
  await new Promise(resolve => server.once('listening', resolve))
  onTestFinished(() => void server.close())
  const { sources, addPlaylist, addAccount } = openImports()
  const origin = `${protocol}://127.0.0.1:${(server.address() as AddressInfo).port}`
  using playlist = (await sources.openPlaylist((await addPlaylist(`${origin}/lista.m3u`)).id))!
  await expect(playlist.download(() => {})).rejects.toMatchObject({ code })
  const { id } = await addAccount({ server: origin, user: 'eva', password: 'faro' })
  using account = (await sources.openAccount(id))!
  await expect(account.authenticate()).rejects.toMatchObject({ code })
})

test('waits two minutes for a server that first puts the whole list together', async () => {
  const entry = '#EXTINF:-1,La 1\nhttp://tv.example/1.ts'
  let isAsked = false
  const server = createServer((_, response) => {
    isAsked = true
    setTimeout(() => response.end(`#EXTM3U\n${entry}`), 120_000)
  }).listen(0, '127.0.0.1')
  await new Promise(resolve => server.once('listening', resolve))
  onTestFinished(() => void server.close())
  const { sources, addPlaylist } = openImports()
  const { id } = await addPlaylist(`http://127.0.0.1:${(server.address() as AddressInfo).port}/`)
  using playlist = (await sources.openPlaylist(id))!
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  onTestFinished(() => void vi.useRealTimers())
  const count = playlist.download(() => {})
  // Prevents an unhandled rejection while the time advances.
  count.catch(() => {})
  while (!isAsked) await new Promise(setImmediate)
  await vi.advanceTimersByTimeAsync(120_000)
  vi.useRealTimers()
  expect(await count).toBe(1)
})

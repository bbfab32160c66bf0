/*
 * Plays films from a simulated provider through `StreamsThread` and compares the bytes with copies
 * downloaded beforehand. `openFilm` imitates a player, and the provider's request log shows how
 * many connections that took and in what order. Faults are set with `world.spoil` before a film is
 * opened, because opening already sends a request. The world and its log are shared by all tests,
 * so each looks only at the requests made since it began.
 */
import { afterAll, beforeAll, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { startWorld, type World } from '../../../test/world'
import { streamRequestHeaders } from '../../core/player/playback'
import { StreamsThread } from './StreamsThread'

// The silent connection alone takes 15 seconds to be given up.
vi.setConfig({ testTimeout: 60_000 })

const mebibyte = 1 << 20

let world: World
const films: Record<string, Buffer> = {}
beforeAll(async () => {
  world = await startWorld()
  for (const file of ['2001.mp4', '2901.mp4', '2902.mp4'])
    films[file] = Buffer.from(await (await fetch(filmUrl(file))).arrayBuffer())
  // On a busy machine, the simulated provider still counts the last stream as open for a while.
  await vi.waitFor(async () =>
    expect((await fetch(filmUrl('2902.mp4'), { method: 'HEAD' })).status).toBe(200),
  )
}, 240_000)
afterAll(() => world.close())

const filmUrl = (file: string) => {
  const { server, user, password } = (file.startsWith('29') ? world.rude : world).account
  return `${server}/movie/${user}/${password}/${file}`
}

const streams = new StreamsThread()
let asked: number
beforeEach(() => {
  asked = world.requests.length
})
const requests = () => world.requests.slice(asked)

/** Reads like the media engine: a jump sends a new request, and only then closes the old one. */
async function openFilm(file: string) {
  const film = await streams.openFilm(filmUrl(file))
  onTestFinished(() => film.close())
  const address = await film.address()
  // The missing film has no copy here, but opening it fails before anything is compared.
  const whole = films[file] ?? Buffer.alloc(0)
  let last: Response | undefined
  return {
    film,
    /** Reads a range. Returns whether its bytes are right, or the status if the request was refused. */
    async read(start: number, length: number) {
      const answer = await fetch(address, { headers: { range: `bytes=${start}-` } })
      await last?.body?.cancel().catch(() => {})
      last = answer
      if (!answer.ok) return `${answer.status}`
      const reader = answer.body!.getReader()
      const pieces: Uint8Array[] = []
      // The last piece may be longer than needed: it is cut to `left`, which then drops below zero
      // and ends the loop.
      for (let left = Math.min(length, whole.length - start); left > 0; ) {
        const { value } = await reader.read()
        pieces.push(value!.subarray(0, left))
        left -= value!.length
      }
      // A locked body can't be cancelled. Without this, the next read would fail to close this
      // answer, and the `catch` there would hide it.
      reader.releaseLock()
      return Buffer.concat(pieces).equals(whole.subarray(start, start + length))
    },
  }
}

test('jumps use one connection at a time, with the usual headers', async () => {
  const { film, read } = await openFilm('2901.mp4')
  for (const start of [0, 20 * mebibyte, 5 * mebibyte, films['2901.mp4']!.length - 10])
    expect(await read(start, mebibyte)).toBe(true)
  // Opening asks from byte 0, and the first read goes on over that connection. Each of the three
  // jumps goes back or more than a mebibyte ahead, so each needs a new one.
  expect(requests().map(({ status }) => status)).toEqual([206, 206, 206, 206])
  // The second request is the jump to 20 mebibytes. The comparison covers the order and spelling
  // of the headers too.
  const sent = requests()[1]!.headers.filter(([name]) => name !== 'host' && name !== 'connection')
  const { Connection, ...ours } = streamRequestHeaders
  expect(sent).toEqual([...Object.entries(ours), ['Range', `bytes=${20 * mebibyte}-`]])

  await film.close()
  expect((await fetch(filmUrl('2901.mp4'), { method: 'HEAD' })).status).toBe(200)
  // Closing the film also ends its local address.
  expect(await read(0, 1)).toBe('401')
})

// Ten mebibytes are read, so each fault strikes midway. While refused for 1500 ms, the film
// retries at once, then after pauses of 500 and 1000 ms and so on, well within its 25 seconds. A
// server without ranges starts again at byte 0, and what was already delivered is skipped.
test.each([
  ['breaks', '2901.mp4', { cutAfter: 3 * mebibyte, times: 2 }],
  ['breaks and is refused for a while', '2901.mp4', { cutAfter: mebibyte, times: 1, thenRefusedMs: 1500 }],
  ['goes silent', '2901.mp4', { stallAfter: 3 * mebibyte, times: 1 }],
  ['breaks, from a server without ranges,', '2902.mp4', { cutAfter: 3 * mebibyte, times: 1 }],
])('a connection that %s resumes at the same byte', async (_what, file, fault) => {
  world.spoil(file, fault)
  const { read } = await openFilm(file)
  expect(await read(0, 10 * mebibyte)).toBe(true)
})

test('remembers the target of a redirect for as long as it is valid', async () => {
  // The fault added last applies first. The plain address leads to key 1, which works twice and
  // then answers 410; after that, the plain address leads to key 2.
  const faults = [
    world.spoil(/2001\.mp4\?key=1$/, { status: 410 }),
    world.spoil(/2001\.mp4\?key=1$/, { times: 2 }),
    world.spoil(/2001\.mp4$/, { status: 302, headers: { Location: `${filmUrl('2001.mp4')}?key=2` } }),
    world.spoil(/2001\.mp4$/, {
      status: 302,
      headers: { Location: `${filmUrl('2001.mp4')}?key=1` },
      times: 1,
    }),
  ]
  onTestFinished(() => {
    for (const end of faults) end()
  })
  const { read } = await openFilm('2001.mp4')
  for (const start of [0, 10 * mebibyte, 20 * mebibyte]) expect(await read(start, 100)).toBe(true)
  // The jump to 10 mebibytes goes straight to key 1. The one to 20 is refused there, so the target
  // is forgotten and the plain address asked again.
  expect(requests().map(({ address }) => address.split('2001.mp4')[1])).toEqual([
    ...['', '?key=1', '?key=1', '?key=1'],
    ...['', '?key=2'],
  ])
})

test('retries a first refusal, which may be due to the previous stream, but not a missing film', async () => {
  world.spoil('2901.mp4', { status: 403, times: 1 })
  const late = await openFilm('2901.mp4')
  expect(await late.read(0, 10)).toBe(true)
  await late.film.close()
  await expect(openFilm('9.mp4')).rejects.toThrow('404')
  // The 403 is retried after half a second, as other errors get four seconds before any data has
  // arrived. A 404 gets none, so it appears once.
  expect(requests().map(({ status }) => status)).toEqual([403, 206, 404])
})

// The content decides, not the ending: "5.php" counts as a list because `<MPD` follows within its
// first 1000 bytes, even after a declaration and a comment.
test.each([
  ['live/1001.m3u8', '#EXTM3U\n#EXT-X-VERSION:3'],
  ['movie/5.php', '<?xml version="1.0"?>\n<!-- made -->\n<MPD profiles="urn:mpeg:dash">'],
])('lets the engine open a list of segments itself: %s', async (file, body) => {
  world.spoil(file.split('/')[1]!, { status: 200, body })
  const { server, user, password } = world.account
  const list = `${server}/${file.replace('/', `/${user}/${password}/`)}`
  // The engine gets the provider's own address here instead of a local one.
  expect(await (await streams.openFilm(list)).address()).toBe(list)
})

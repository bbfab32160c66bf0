/*
 * Runs a real server on a free local port and asks it for a made-up film over HTTP. Every test
 * gets a new film, server and token; the route looks the token up and leaves the answer to
 * `sendBytes`. The film's bytes reveal their own position, so a wrong range shows in the first or
 * last byte. Tests change the film after its token was issued, which works because the token leads
 * to that same object.
 */
import { once } from 'node:events'
import { request as ask, type IncomingMessage } from 'node:http'
import { beforeEach, expect, onTestFinished, test } from 'vitest'
import type { ByteSource } from './ByteSource'
import { LoopbackServer, sendError } from './LoopbackServer'
import { StreamTokens } from './StreamTokens'
import { sendBytes } from './sendBytes'

const mebibyte = 1 << 20

/** A film in which each mebibyte is filled with its own number. */
class Numbers implements ByteSource {
  size = 4 * mebibyte
  readonly type = 'video/mp4'
  taken = 0
  failsAt = Number.POSITIVE_INFINITY

  async *read({ start, end }: { start: number; end: number }) {
    for (let at = start; at <= end; ) {
      const number = Math.floor(at / mebibyte)
      // A chunk ends at the next whole mebibyte or at the end of the range, which is included,
      // hence the 1.
      const next = Math.min((number + 1) * mebibyte, end + 1)
      if (at >= this.failsAt) throw new Error('gone')
      yield Buffer.alloc(next - at, number)
      // Runs only when the reader asks for another chunk, so a chunk that was handed out last
      // isn't counted yet.
      this.taken++
      at = next
    }
  }
}

let film: Numbers
let server: LoopbackServer
let address: string
beforeEach(async () => {
  film = new Numbers()
  const tokens = new StreamTokens<ByteSource>()
  server = await LoopbackServer.start({
    async film({ request, response, path }) {
      const source = tokens.subjectOf(path[0]!)
      if (source) await sendBytes(request, response, source)
      else sendError(response, 401, 'invalid_session')
    },
  })
  address = `${server.origin}/film/${tokens.issue(film)}`
  return () => server.close()
})

const rangeOf = async (range: string) => {
  const answer = await fetch(address, { headers: { range } })
  const bytes = Buffer.from(await answer.arrayBuffer())
  return [answer.status, answer.headers.get('content-range'), bytes.length, bytes[0], bytes.at(-1)]
}

test('sends the whole film or a range to whoever has the token', async () => {
  const { size } = film
  expect(await rangeOf('')).toEqual([200, null, size, 0, 3])
  const across = `bytes=${mebibyte - 1}-${mebibyte}`
  expect(await rangeOf(across)).toEqual([206, `${across.replace('=', ' ')}/${size}`, 2, 0, 1])
  expect(await rangeOf(`bytes=${size}-`)).toEqual([416, `bytes */${size}`, 0, undefined, undefined])
  expect((await fetch(`${server.origin}/film/x`)).status).toBe(401)
  // Every object inherits `constructor`, so this fails if routes are looked up without checking
  // that they are the object's own.
  expect((await fetch(`${server.origin}/constructor`)).status).toBe(404)
})

test('refuses a web page that uses its own host name', async () => {
  const request = ask(address, { headers: { host: 'evil.example' } }).end()
  const [answer] = (await once(request, 'response')) as [IncomingMessage]
  expect(answer.statusCode).toBe(404)
  answer.resume()
})

test('a player that doesn’t read blocks nobody, and little is read for it', async () => {
  film.size = 40 * mebibyte
  const idle = await fetch(address)
  onTestFinished(() => idle.body!.cancel())
  expect(await rangeOf('bytes=0-0')).toEqual([206, `bytes 0-0/${film.size}`, 1, 0, 0])
  await new Promise(resolve => setTimeout(resolve, 200))
  // Both requests add to this count. Some chunks may sit in buffers on the way, but far fewer than
  // the film's 40.
  expect(film.taken).toBeLessThan(15)
})

test('breaks the connection if the source fails, instead of ending the answer', async () => {
  film.failsAt = 3 * mebibyte
  // Three chunks come before the failure, so the status is already sent and only a broken
  // connection can tell the player.
  await expect(rangeOf('')).rejects.toThrow('terminated')
  film.failsAt = 0
  await expect(rangeOf('bytes=5-9')).rejects.toThrow()
})

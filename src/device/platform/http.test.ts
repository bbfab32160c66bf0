import { createServer, type RequestListener } from 'node:http'
import { createServer as createTlsServer } from 'node:https'
import { type AddressInfo, createServer as createSocketServer, type Server, type Socket } from 'node:net'
import { setTimeout as sleep } from 'node:timers/promises'
import { gzipSync } from 'node:zlib'
import { expect, onTestFinished, test, vi } from 'vitest'
import { takeAccountsFrom } from './accounts'
import { testCertificate, testKey } from './certificate.fixture'
import { type HttpRequest, http } from './http'

async function listening(server: Server): Promise<string> {
  await new Promise<void>(resolve => server.listen(0, '127.0.0.1', resolve))
  onTestFinished(() => void server.close())
  return `http://127.0.0.1:${(server.address() as AddressInfo).port}`
}

const serve = (answer: RequestListener) => listening(createServer(answer))

/** A server that sends exactly what `answer` writes, byte for byte, and records its requests. */
async function serveRaw(answer: (socket: Socket, request: string) => void) {
  const requests: string[] = []
  const url = await listening(
    createSocketServer(socket => {
      socket.on('error', () => {})
      socket.on('data', data => {
        requests.push(data.toString('latin1'))
        answer(socket, data.toString('latin1'))
      })
    }),
  )
  return { url, requests }
}

const failure = (request: HttpRequest) =>
  http(request)
    .then(answer => answer.text())
    .then(
      text => expect.fail(`answered: ${text}`),
      ({ kind, message }) => `${kind}: ${message}`,
    )

test('sends only the given headers, spelled as given', async () => {
  const { url, requests } = await serveRaw(socket =>
    socket.end('HTTP/1.1 200 OK\r\nContent-Length: 2\r\n\r\nok'),
  )
  expect(await (await http({ url: `${url}/a b?c=ñ` })).text()).toBe('ok')
  await (
    await http({
      url,
      method: 'POST',
      body: 'ñ',
      headers: { 'User-Agent': 'VLC/3.0.20 LibVLC/3.0.20', Accept: '*/*', Connection: 'keep-alive' },
    })
  ).text()
  const host = url.replace('http://', '')
  expect(requests).toEqual([
    `GET /a%20b?c=%C3%B1 HTTP/1.1\r\nhost: ${host}\r\nconnection: keep-alive\r\n\r\n`,
    `POST / HTTP/1.1\r\nhost: ${host}\r\nconnection: keep-alive\r\nUser-Agent: VLC/3.0.20 LibVLC/3.0.20\r\nAccept: */*\r\ncontent-length: 2\r\n\r\nÃ±`,
  ])
})

test.each([
  ['a server that isn’t running', 'connection: Connection refused', { url: 'http://127.0.0.1:9' }],
  ['an unknown host', 'host: Failed host lookup', { url: 'http://nowhere.invalid' }],
  ['no host', 'request: Invalid address', { url: 'http://' }],
  ['another kind of address', 'request: Only http', { url: 'file:///etc/passwd' }],
  [
    'a header with a line break',
    'request: Invalid request',
    { url: 'http://h', headers: { a: 'b\r\nc: d' } },
  ],
])('%s: %s', async (_name, text, request) => expect(await failure(request)).toContain(text))

test.each<[string, string, (socket: Socket) => void, Partial<HttpRequest>?]>([
  ['reset', 'cut: Connection reset by peer', socket => socket.resetAndDestroy()],
  ['closed without an answer', 'cut: Connection closed', socket => socket.end()],
  ['not HTTP', 'answer: Invalid response', socket => socket.end('<html>')],
  [
    'cut in the body',
    'cut: Connection closed',
    socket => socket.end('HTTP/1.1 200 OK\r\nContent-Length: 9\r\n\r\nhalf'),
  ],
  ['silent', 'timeout: Connection timed out', () => {}, { headersTimeoutMs: 60 }],
  [
    'stalled in the body',
    'timeout: Connection timed out',
    socket => socket.write('HTTP/1.1 200 OK\r\nContent-Length: 9\r\n\r\nhalf'),
    { chunkTimeoutMs: 60 },
  ],
  [
    'dripping for longer than the whole may take',
    'timeout: Connection timed out',
    socket => {
      socket.write('HTTP/1.1 200 OK\r\nContent-Length: 999\r\n\r\n')
      const drip = setInterval(() => (socket.destroyed ? clearInterval(drip) : socket.write('.')), 10)
    },
    { chunkTimeoutMs: 100, timeoutMs: 150 },
  ],
  [
    'endless',
    'size: The response is larger than 1000 bytes',
    socket => socket.write(`HTTP/1.1 200 OK\r\n\r\n${'x'.repeat(2000)}`),
    { maxBytes: 1000 },
  ],
])('a connection that is %s: %s', async (_name, text, answer, options) => {
  const { url } = await serveRaw(answer)
  expect(await failure({ url, ...options })).toContain(text)
})

test('an untrusted certificate is a security error', async () => {
  const { url } = await serveRaw(socket => socket.end('HTTP/1.1 400 Bad Request\r\n\r\n'))
  expect(await failure({ url: url.replace('http', 'https') })).toContain('security: Handshake error')
  const tls = createTlsServer({ key: testKey, cert: testCertificate }, (_request, answer) => answer.end('ok'))
  const address = await listening(tls)
  expect(await failure({ url: address.replace('http', 'https') })).toContain('certificate')
})

test('cancelling before, during or after the headers fails with the caller’s reason', async () => {
  const { url } = await serveRaw(socket => socket.write('HTTP/1.1 200 OK\r\nContent-Length: 9\r\n\r\nhalf'))
  const reason = new Error('screen left')
  await expect(http({ url, signal: AbortSignal.abort(reason) })).rejects.toBe(reason)

  const control = new AbortController()
  const answer = await http({ url, signal: control.signal })
  setTimeout(() => control.abort(reason), 20)
  await expect(answer.bytes()).rejects.toBe(reason)

  const late = new AbortController()
  const unread = await http({ url, signal: late.signal })
  late.abort(reason)
  await sleep(10)
  await expect(unread.bytes()).rejects.toBe(reason)
  expect(await failure({ url, signal: AbortSignal.timeout(30) })).toContain('timeout: ')
})

test('an abandoned or closed exchange releases its connection', async () => {
  const open = new Set<Socket>()
  const server = createServer((_request, answer) => void answer.write('x'.repeat(100_000)))
  server.on('connection', socket => {
    open.add(socket)
    socket.on('close', () => open.delete(socket))
  })
  const url = await listening(server)
  for await (const _piece of (await http({ url })).body) break
  const unread = await http({ url })
  unread.close()
  await expect.poll(() => open.size).toBe(0)
})

test('follows a few redirects; other servers get no login, and placeholders in redirects stay unresolved', async () => {
  const seen: string[] = []
  const log: RequestListener = (request, answer) => {
    seen.push(`${request.method} ${request.url} ${request.headers.authorization} ${request.headers.cookie}`)
    answer.end('there')
  }
  const other = await serve(log)
  const url = await serve((request, answer) => {
    if (request.url === '/loop') answer.writeHead(302, { Location: '/loop' }).end()
    else if (request.url === '/away')
      answer.writeHead(302, { Location: `${other}/new?x=@7:password` }).end('moved')
    else if (request.url === '/keep') answer.writeHead(307, { Location: 'post' }).end()
    else if (request.url === '/live/ana/p/1.ts')
      answer.writeHead(301, { Location: '/echo/@7:password' }).end()
    else log(request, answer)
  })
  takeAccountsFrom({ read: async () => ({ user: 'ana', password: 'p', servers: [url, other] }) })
  const headers = { Authorization: 'a', Cookie: 'c', Accept: 'x' }

  const answer = await http({ url: `${url}/away`, method: 'POST', body: 'x', headers })
  expect([answer.url, await answer.text()]).toEqual([`${other}/new?x=@7:password`, 'there'])
  await (await http({ url: `${url}/keep`, method: 'POST', body: 'x', headers })).text()
  await (await http({ url: `${url}/live/@7:user/@7:password/1.ts` })).text()
  await (await http({ url: `${url.replace('//', '//us%C3%A9r:50%@')}/list` })).text()
  expect(seen).toEqual([
    'GET /new?x=@7:password undefined undefined',
    'POST /post a c',
    'GET /echo/@7:password undefined undefined',
    `GET /list Basic ${Buffer.from('usér:50%').toString('base64')} undefined`,
  ])
  expect(await failure({ url: `${url}/loop`, maxRedirects: 3 })).toContain('Redirect limit exceeded')
})

test('progress counts bytes as received, even if the answer is compressed', async () => {
  const body = 'canción\n'.repeat(50_000)
  const packed = gzipSync(body)
  let sendRest = () => {}
  const begun = new Promise<void>(resolve => {
    sendRest = resolve
  })
  const url = await serve((_request, answer) => {
    answer.writeHead(200, { 'Content-Encoding': 'gzip', 'Content-Length': packed.length })
    answer.write(packed.subarray(0, 100))
    void begun.then(() => answer.end(packed.subarray(100)))
  })
  const progress: unknown[] = []
  const onProgress = (...step: unknown[]) => {
    progress.push(step)
    sendRest()
  }
  const answer = await http({ url, onProgress })
  expect(await answer.text()).toBe(body)
  expect(progress[0]).toEqual([100, packed.length])
  expect(progress.at(-1)).toEqual([packed.length, packed.length])
  expect(await (await http({ url, method: 'HEAD' })).text()).toBe('')
  expect(await failure({ url, maxBytes: 10_000 })).toContain('larger than')
})

const latin = Buffer.from('Año', 'latin1')
const utf8 = Buffer.from('Año')
test.each<[string, Buffer, string]>([
  ['text/html', utf8, 'Año'],
  ['text/html', latin, 'Año'],
  ['text/plain; charset="ISO-8859-1"', latin, 'Año'],
  ['text/plain; charset=unheard-of', utf8, 'Año'],
  ['application/json', latin, 'HttpError: The response doesn’t match its charset'],
  ['text/plain; charset=utf-8', latin, 'HttpError: The response doesn’t match its charset'],
])('text of type %s, %s, is read as %s', async (type, body, expected) => {
  const url = await serve((_request, answer) => answer.writeHead(200, { 'Content-Type': type }).end(body))
  expect(await (await http({ url })).text().catch(String)).toBe(expected)
})

test('an answer that isn’t JSON isn’t quoted in the error', async () => {
  const url = await serve((_request, answer) => answer.end('password=secret'))
  const error = await (await http({ url })).json().catch(error => error)
  expect(String(error)).toBe('HttpError: The response is not valid JSON')
})

test('uses the system’s proxy for the outside, but not for this machine', async () => {
  const proxy = await serveRaw(socket => socket.end('HTTP/1.1 200 OK\r\nContent-Length: 5\r\n\r\nproxy'))
  const own = await serveRaw(socket => socket.end('HTTP/1.1 200 OK\r\nContent-Length: 3\r\n\r\nown'))
  vi.stubEnv('http_proxy', proxy.url.replace('http://', ''))
  vi.stubEnv('https_proxy', 'none')
  onTestFinished(() => void vi.unstubAllEnvs())
  // A new value for `connectTimeoutMs` opens new connections. Existing ones wouldn't read the changed proxy settings.
  const ask = async (url: string) => (await http({ url, connectTimeoutMs: 4321 })).text()
  expect(await ask('http://tv.example/get.php?type=m3u')).toBe('proxy')
  expect(proxy.requests[0]).toMatch(/^GET http:\/\/tv\.example\/get\.php\?type=m3u HTTP/)
  expect(await ask(own.url)).toBe('own')
})

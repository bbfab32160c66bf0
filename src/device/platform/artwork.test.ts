import { readdirSync } from 'node:fs'
import { createServer, type RequestListener } from 'node:http'
import type { AddressInfo } from 'node:net'
import { setTimeout as sleep } from 'node:timers/promises'
import sharp from 'sharp'
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { Artwork } from './artwork'
import { ArtworkFiles } from './artworkFiles'
import { PictureMaker, type PictureSource } from './pictureMaker'
import { PictureProcess } from './pictureProcess'
import { temporaryFolder } from './temporaryFolder.fixture'

async function serve(answer: RequestListener) {
  const server = createServer(answer).listen(0, '127.0.0.1')
  await new Promise(resolve => server.once('listening', resolve))
  onTestFinished(() => {
    server.closeAllConnections()
    server.close()
  })
  return `http://127.0.0.1:${(server.address() as AddressInfo).port}`
}

const plain = { width: 600, height: 900, channels: 3, background: 'teal' } as const
const poster = await sharp({ create: plain }).jpeg().toBuffer()
const logo = await sharp({ create: { ...plain, channels: 4, background: '#0088ff55' } })
  .png()
  .toBuffer()

const maker = new PictureMaker()

let folder: string
/** The addresses requested from the picture server. */
let asked: string[]
let pictures: string

beforeEach(async () => {
  folder = temporaryFolder()
  asked = []
  pictures = await serve((request, answer) => {
    asked.push(request.url!)
    if (request.url === '/slow.jpg') setTimeout(() => answer.end(poster), 150)
    else if (request.url === '/never.jpg') return
    else if (request.url === '/page.jpg') answer.end('<html>')
    else if (request.url === '/half.jpg') answer.end(poster.subarray(0, poster.length / 2))
    else if (request.url === '/cut.jpg' && asked.length === 1) request.socket.destroy()
    else if (request.url!.startsWith('/reset')) request.socket.destroy()
    else if (request.url === '/gone.jpg') answer.writeHead(404).end(poster)
    else answer.end(request.url!.endsWith('.png') ? logo : poster)
  })
})

/** A device that serves artwork; `get` requests it as the window does. */
async function artworkDevice({ files = 80, longestHoldMs = 4000, source = maker as PictureSource } = {}) {
  const artwork = new Artwork(
    new ArtworkFiles(folder, { files, staleAfterMs: 60_000 }),
    source,
    longestHoldMs,
  )
  const device = await serve(artwork.answer)
  const get = async (path: string, width: number | string = 300, headers: Record<string, string> = {}) => {
    const query = new URLSearchParams({
      url: path.startsWith('/') ? pictures + path : path,
      width: `${width}`,
    })
    const answer = await fetch(`${device}/artwork?${query}`, { headers })
    const body = Buffer.from(await answer.arrayBuffer())
    return {
      status: answer.status,
      type: answer.headers.get('content-type'),
      etag: answer.headers.get('etag')!,
      body,
    }
  }
  return { artwork, get, device }
}

test('a picture is as wide as requested, never enlarged, and stays transparent', async () => {
  const { get } = await artworkDevice()
  for (const [path, width, expected] of [
    ['/a.jpg', 300, { format: 'jpeg', width: 300, height: 450 }],
    ['/a.jpg', 2000, { format: 'jpeg', width: 600, height: 900 }],
    ['/a.png', 'x', { format: 'webp', width: 560, hasAlpha: true }],
  ] as const) {
    const { status, body } = await get(path, width)
    expect(status).toBe(200)
    expect(await sharp(body).metadata()).toMatchObject(expected)
  }
})

test('fetches a picture once, however many tiles request it, and even after a restart', async () => {
  const { get } = await artworkDevice()
  const answers = await Promise.all(Array.from({ length: 12 }, () => get('/slow.jpg')))
  expect(answers.every(answer => answer.status === 200)).toBe(true)
  expect((await (await artworkDevice()).get('/slow.jpg')).status).toBe(200)
  expect(asked).toEqual(['/slow.jpg'])
})

test('reports broken pictures, and doesn’t request them again and again', async () => {
  const { get } = await artworkDevice()
  for (const path of [
    '/page.jpg',
    '/half.jpg',
    '/gone.jpg',
    '/gone.jpg',
    'file:///etc/passwd',
    'http://127.0.0.1:9/a.png',
    '',
  ]) {
    expect([path, (await get(path)).status]).toEqual([path, 404])
  }
  expect(asked).toEqual(['/page.jpg', '/half.jpg', '/gone.jpg'])
})

test('requests a picture again soon if its server was unreachable', async () => {
  vi.useFakeTimers({ toFake: ['Date'] })
  onTestFinished(() => void vi.useRealTimers())
  const { get } = await artworkDevice()
  expect((await get('/cut.jpg')).status).toBe(404)
  vi.setSystemTime(Date.now() + 31_000)
  expect((await get('/cut.jpg')).status).toBe(200)
  const order = { id: 0, address: 'http://nowhere.invalid/a.jpg', width: 300, path: `${folder}/a` }
  expect(await maker.make(order)).toEqual({ failure: 'unreachable' })
})

test('shows a server’s other pictures although it breaks off some', async () => {
  const { get } = await artworkDevice()
  for (const name of ['/reset1.jpg', '/reset2.jpg', '/reset3.jpg']) expect((await get(name)).status).toBe(404)
  expect((await get('/good.jpg')).status).toBe(200)
})

test('a slow picture frees its connection and is available a little later', async () => {
  const { get } = await artworkDevice({ longestHoldMs: 50 })
  expect((await get('/slow.jpg')).status).toBe(503)
  await expect.poll(async () => (await get('/slow.jpg')).status).toBe(200)
  expect(asked).toEqual(['/slow.jpg'])
})

test('a tile that scrolls away cancels its request', async () => {
  const { device } = await artworkDevice()
  let underWay = 0
  const silent = await serve(request => {
    underWay++
    request.socket.on('close', () => underWay--)
  })
  const control = new AbortController()
  const query = new URLSearchParams({ url: `${silent}/a.jpg`, width: '100' })
  const gone = fetch(`${device}/artwork?${query}`, { signal: control.signal }).catch(error => error.name)
  await expect.poll(() => underWay).toBe(1)
  control.abort()
  expect(await gone).toBe('AbortError')
  await expect.poll(() => underWay).toBe(0)
})

test('keeps a limited number of pictures on disk, the last used; the browser may keep showing its copies', async () => {
  const { get } = await artworkDevice({ files: 3 })
  const first = await get('/1.jpg')
  for (const path of ['/2.jpg', '/3.jpg', '/2.jpg', '/4.jpg', '/5.jpg', '/2.jpg']) {
    await get(path)
  }
  expect(asked).toEqual(['/1.jpg', '/2.jpg', '/3.jpg', '/4.jpg', '/5.jpg'])
  expect(readdirSync(folder).filter(name => name !== 'emptied')).toHaveLength(3)
  expect((await get('/1.jpg', 300, { 'If-None-Match': first.etag })).status).toBe(304)
  expect(asked).toHaveLength(5)
})

test('shows a stale picture immediately and fetches it again in the background, once', async () => {
  vi.useFakeTimers({ toFake: ['Date'] })
  onTestFinished(() => void vi.useRealTimers().restoreAllMocks())
  const { get } = await artworkDevice()
  const old = await get('/a.jpg')
  vi.setSystemTime(Date.now() + 70_000)

  let goOn = () => {}
  const held = new Promise<void>(resolve => {
    goOn = resolve
  })
  const { read } = ArtworkFiles.prototype
  const slowRead = vi.spyOn(ArtworkFiles.prototype, 'read')
  slowRead.mockImplementationOnce(async function (this: ArtworkFiles, key) {
    await held
    return read.call(this, key)
  })
  const slow = get('/a.jpg')
  await expect.poll(() => slowRead.mock.calls).toHaveLength(1)

  expect((await get('/a.jpg')).etag).toBe(old.etag)
  await expect.poll(async () => (await get('/a.jpg')).etag).not.toBe(old.etag)
  goOn()
  expect((await slow).etag).toBe(old.etag)
  await sleep(50)
  expect(asked).toEqual(['/a.jpg', '/a.jpg'])
})

test('emptying the cache forgets files, the browser’s copies and broken pictures', async () => {
  const { artwork, get } = await artworkDevice()
  const { etag } = await get('/a.jpg')
  await get('/gone.jpg')
  await sleep(20)
  await artwork.empty()
  expect(readdirSync(folder)).toEqual(['emptied'])
  expect((await get('/a.jpg', 300, { 'If-None-Match': etag })).status).toBe(200)
  await get('/gone.jpg')
  expect(asked).toEqual(['/a.jpg', '/gone.jpg', '/a.jpg', '/gone.jpg'])
})

test('a crash of the picture process only affects the pictures in progress', {
  timeout: 30_000,
}, async () => {
  const source = new PictureProcess()
  onTestFinished(() => source.stop())
  const { get } = await artworkDevice({ source, longestHoldMs: 20_000 })
  expect((await get('/a.jpg')).status).toBe(200)
  const lost = get('/never.jpg')
  await expect.poll(() => asked).toContain('/never.jpg')
  await source.stop()
  expect((await lost).status).toBe(404)
  expect((await get('/b.png')).status).toBe(200)
})

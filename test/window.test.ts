/*
 * Runs the player as a separate program and checks its port and windows from outside, with a
 * browser, plain HTTP requests, raw sockets and WebSockets. The tests get their players through
 * `start`, which records them in `running`, so that they are stopped after each test even if it
 * fails halfway. The browser is shared by the tests and closed once at the end.
 */
import { once } from 'node:events'
import { cpSync, mkdirSync, mkdtempSync, realpathSync, rmSync, symlinkSync, writeFileSync } from 'node:fs'
import { request } from 'node:http'
import { connect } from 'node:net'
import { tmpdir } from 'node:os'
import { join, resolve } from 'node:path'
import type { Locator } from 'playwright-core'
import { afterAll, afterEach, expect, test, vi } from 'vitest'
import { WebSocket } from 'ws'
import { askDevice, closeBrowser, openWindow, startPlayer } from './player'

const running: Awaited<ReturnType<typeof startPlayer>>[] = []
/**
 * Records a player only once it has started. A start that is refused, as in the last test, rejects
 * before that and leaves nothing to stop.
 */
const start = async (...args: Parameters<typeof startPlayer>) => {
  const player = await startPlayer(...args)
  running.push(player)
  return player
}
// `splice(0)` empties the list while handing over its players, so that none is stopped again after
// the next test.
afterEach(async () => {
  // The newest first: the first one deletes its data folder, which a later one may still be using.
  for (const player of running.splice(0).reverse()) await player.stop()
})
afterAll(closeBrowser)

test('only the player’s own window can access its port', async () => {
  const { address } = await start()
  const port = Number(new URL(address).port)
  const window = await openWindow(address)
  const [cookie] = await window.context().cookies()
  // The headers with which the window itself is let in. The checks below leave out or change one
  // of them at a time.
  const ours = { host: `127.0.0.1:${port}`, cookie: `${cookie!.name}=${cookie!.value}` }

  // Uses `request` because it sends the path as it stands, whereas a URL parser would first
  // resolve the `..` in `/../../package.json`. The body is discarded with `resume`, as only the
  // status matters.
  const status = (path: string, headers: Record<string, string>) =>
    new Promise<number>((resolve, reject) =>
      request({ port, host: '127.0.0.1', path, headers }, answer => resolve(answer.resume().statusCode!))
        .on('error', reject)
        .end(),
    )
  expect(await status('/', ours)).toBe(200)
  expect(await status('/', { host: ours.host })).toBe(403)
  expect(await status('/?key=guess', { host: ours.host })).toBe(403)
  // Even with the right cookie, a request must name the player's own host, as another host name
  // can be made to resolve to 127.0.0.1.
  expect(await status('/', { ...ours, host: `elsewhere.example:${port}` })).toBe(403)
  expect(await status('/', { ...ours, origin: 'http://elsewhere.example' })).toBe(403)
  // Cookies don't distinguish ports, so a page from another port of this machine would send the
  // cookie too. Browsers mark such requests as `same-site`.
  expect(await status('/artwork', { ...ours, 'sec-fetch-site': 'same-site' })).toBe(403)
  // This request is let in, so the answer is 404 instead of 403: the path leads to no file that is
  // served.
  expect(await status('/../../package.json', ours)).toBe(404)

  // Tells whether the device connection is accepted. A refused handshake arrives as an `error`
  // event, which counts as false here.
  const opens = (headers: Record<string, string>) =>
    new Promise<boolean>(resolve => {
      const socket = new WebSocket(`ws://127.0.0.1:${port}/device`, { headers })
      socket.once('open', () => {
        socket.terminate()
        resolve(true)
      })
      socket.once('error', () => resolve(false))
    })
  expect(await opens({ ...ours, origin: 'http://elsewhere.example' })).toBe(false)
  // The socket needs both the cookie and the player's own origin: first the origin is missing,
  // then the cookie, and only the last attempt has both.
  expect(await opens(ours)).toBe(false)
  expect(await opens({ host: ours.host, origin: `http://${ours.host}` })).toBe(false)
  expect(await opens({ ...ours, origin: `http://${ours.host}` })).toBe(true)
})

test('with npm run dev, the page comes from its sources, but only for the player’s own window', async () => {
  const { address } = await start({ script: 'scripts/dev.mjs' })
  const source = new URL('/src/page/main.tsx', address).href
  const window = await openWindow(address)
  await window.getByText('Entrar', { exact: true }).waitFor()
  // `window.request` shares the cookies of the window, while the plain `fetch` below has none and
  // is refused.
  expect((await window.request.get(source)).status()).toBe(200)
  expect((await fetch(source)).status).toBe(403)
})

test('dropping something on the player doesn’t open a browser window', async () => {
  const { address } = await start()
  const window = await openWindow(address)
  const field = window.getByLabel('Correo electrónico')
  await field.waitFor()
  const mouse = await window.context().newCDPSession(window)
  // Plays a whole drag through the browser's debugging protocol, at a point 20 pixels right of and
  // 10 below the target's top left corner. `data` replaces the empty `items` if it has its own.
  const drop = async (target: Locator, data: { items?: object[]; files?: string[] }) => {
    const { x, y } = (await target.boundingBox())!
    for (const type of ['dragEnter', 'dragOver', 'drop'] as const) {
      const event = { type, x: x + 20, y: y + 10, data: { items: [], dragOperationsMask: 1, ...data } }
      await mouse.send('Input.dispatchDragEvent', event as never)
    }
  }
  // Files are dropped both on a text field and on the page around it, as a browser may treat the
  // two differently.
  for (const target of [field, window.locator('#root')]) await drop(target, { files: ['/etc/hostname'] })
  // Dropping text into a field must still work, so the page can't simply block every drop.
  await drop(field, { items: [{ mimeType: 'text/plain', data: 'vera@correo.example' }] })
  await vi.waitFor(async () => expect(await field.inputValue()).toBe('vera@correo.example'))
  // If dropping had opened a window, the browser would have reported it before this one.
  await window.context().newPage()
  // The two pages are the player's window and the empty one just opened.
  expect(window.context().pages()).toHaveLength(2)
})

// Sends requests that are easy to stumble over: `//` can't be parsed as a URL relative to a base,
// and a lone `%` can't be decoded. The player must answer or drop them and keep running.
test('no request to its port ends the player', async () => {
  const { address } = await start()
  const port = Number(new URL(address).port)
  for (const [path, header] of [
    ['//', ''],
    ['*', ''],
    ['//', 'Connection: Upgrade\r\nUpgrade: websocket\r\n'],
    ['/device', 'Connection: Upgrade\r\nUpgrade: websocket\r\n'],
  ]) {
    // Without a listener, a connection reset by either side would be thrown as an uncaught error
    // and fail the test.
    const socket = connect(port, '127.0.0.1').on('error', () => {})
    await once(socket, 'connect')
    socket.write(`GET ${path} HTTP/1.1\r\nHost: 127.0.0.1:${port}\r\n${header}\r\n`)
    // The upgrade requests are broken off after a millisecond, so that the player may have to
    // answer on a connection that is already gone. The others must get their 403.
    if (header) setTimeout(() => socket.resetAndDestroy(), 1)
    else expect(String((await once(socket, 'data'))[0])).toContain('403')
    socket.end()
  }
  const window = await openWindow(address)
  expect((await window.request.get(`http://127.0.0.1:${port}/%`)).status()).toBe(404)
  await window.getByText('Entrar', { exact: true }).waitFor()
})

test('a new window takes over; the old one says so, and can take the player back with the remote', async () => {
  const { address } = await start({ device: 'tv' })
  const first = await openWindow(address, 'tv')
  await first.locator('[data-focus=login_sign_in_tab]').waitFor()
  const second = await openWindow(address, 'tv')
  await first.getByText('Abierto en otra ventana').waitFor()
  expect(await second.getByRole('alertdialog').count()).toBe(0)
  // The button must have the focus by itself, since a remote has no pointer.
  await first.locator('[data-focus="Usar aquí"]:focus').waitFor()
  await first.keyboard.press('ArrowLeft')
  await first.keyboard.press('Enter')
  await second.getByText('Abierto en otra ventana').waitFor()
})

test('a window reports that the device is gone, and reconnects automatically', async () => {
  const first = await start()
  const window = await openWindow(first.address)
  const { port } = new URL(first.address)
  // SIGKILL leaves the player no time to say goodbye, so the window has to notice the lost
  // connection itself.
  await first.program.kill('SIGKILL')
  await window.getByText('El reproductor se ha cerrado').waitFor()
  // The new player needs the same port, because the window reconnects to the address it was opened
  // at.
  await start({ data: first.dataDir, args: ['--port', port] })
  await window.getByText('El reproductor se ha cerrado').waitFor({ state: 'detached' })
})

test('updating a running player changes nothing for its windows', async () => {
  const root = mkdtempSync(join(tmpdir(), 'telvane-test-'))
  const inside = (name: string) => join(root, name)
  // Points `dist/device` or `dist/page` at another build by replacing a symbolic link. `force`
  // covers the first call, when there is no link yet.
  const update = (part: string, build: string) => {
    rmSync(inside(`dist/${part}`), { force: true })
    symlinkSync(build, inside(`dist/${part}`))
  }
  mkdirSync(inside('dist'))
  // The copied builds lie outside the project, so their package imports are looked up in this
  // folder.
  symlinkSync(resolve('node_modules'), inside('node_modules'))
  for (const part of ['device', 'page']) {
    cpSync(realpathSync(`dist/${part}`), inside(`dist/${part}-before`), { recursive: true })
    update(part, `${part}-before`)
  }
  writeFileSync(
    inside('start.mjs'),
    "import { run } from './dist/device/main.js'\nawait run(process.argv.slice(2))\n",
  )
  const { address } = await start({ script: inside('start.mjs') })
  // No folders with these names exist, so from here on anything loaded through the links would
  // fail. The player must keep to the folders that the links led to when it started.
  for (const part of ['device', 'page']) update(part, `${part}-of-another-version`)

  const window = await openWindow(address)
  await window.getByText('Entrar', { exact: true }).waitFor()
  // Starts the downloads thread, which the player does only when needed. After the update, it must still load the old
  // code.
  await askDevice(address, async ({ downloads }) => downloads.cancelDownload('none'))
})

test('refuses a second player on the same data folder, with an explanation', async () => {
  const { dataDir } = await start()
  await expect(start({ data: dataDir })).rejects.toThrow(/already runs on the data folder/)
})

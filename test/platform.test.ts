/*
 * Runs the real program and checks what it keeps across a crash and how it serves pictures when
 * one server is slow. `start` and `connect` register their own cleanup in `atEnd`, which is
 * emptied after each test, while the browser is shared and closes at the end.
 */
import { afterAll, afterEach, expect, test } from 'vitest'
import { closeBrowser, connectToDevice, openWindow, startPlayer } from './player'
import { startWorld } from './world'

const atEnd: (() => unknown)[] = []
afterEach(async () => {
  // Last in, first out, so a connection closes before the player it leads to. `splice(0)` empties
  // the list first, so no entry runs again after a later test.
  for (const end of atEnd.splice(0).reverse()) await end()
})
afterAll(closeBrowser)

async function start(...args: Parameters<typeof startPlayer>) {
  const player = await startPlayer(...args)
  atEnd.push(() => player.stop())
  return player
}

async function connect(address: string) {
  const { device, close } = await connectToDevice(address)
  atEnd.push(close)
  return device
}

test('saved preferences survive a crash', async () => {
  const first = await start({ device: 'tv', args: ['--manufacturer', 'Amazon'] })
  const { platform } = await connect(first.address)
  const profile = await platform.profile()
  expect(profile).toMatchObject({ isTvDevice: true, manufacturer: 'Amazon', locale: 'es-ES' })
  await platform.preferences.set('app_locale', 'en')
  // SIGKILL leaves the program no time to save on exit, so the preference must have been stored
  // before.
  first.program.kill('SIGKILL')

  const again = await connect((await start({ data: first.dataDir })).address)
  expect(await again.platform.preferences.all()).toMatchObject({ app_locale: 'en' })
  expect((await again.platform.profile()).id).toBe(profile.id)
})

test('shows pictures while other servers hang, and the late ones when they arrive', async () => {
  const world = await startWorld()
  const late = await startWorld()
  atEnd.push(world.close, late.close)
  late.spoil('posters', { delayMs: 6000 })
  const window = await openWindow((await start()).address)

  const show = (origin: string, widths: number[]) =>
    window.evaluate(
      ([origin, widths]) =>
        Promise.all(
          widths.map(async width => {
            const image = new Image()
            image.src = `/artwork?${new URLSearchParams({ url: `${origin}/art/posters/artica.jpg`, width: `${width}` })}`
            await image.decode().catch(() => {})
            return image.naturalWidth
          }),
        ),
      [origin, widths] as const,
    )
  // Twenty different widths, 100 to 119, make twenty different addresses. A picture that loads
  // reports its requested width, and one that fails reports 0.
  const widths = Array.from({ length: 20 }, (_, index) => 100 + index)
  const hanging = show(late.origin, widths)
  // Requests failed pictures again, as the player's tiles do. If the hanging requests blocked the others, this would
  // take 24 seconds.
  await expect.poll(() => show(world.origin, widths), { timeout: 15_000 }).toEqual(widths)
  // The first requests gave up before the late server answered.
  expect(await hanging).toEqual(widths.map(() => 0))
  await expect.poll(() => show(late.origin, widths), { timeout: 30_000 }).toEqual(widths)
  // One request per width: asking for the pictures again did not reach the late server again.
  expect(late.requests).toHaveLength(widths.length)
})

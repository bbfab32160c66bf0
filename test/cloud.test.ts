import { join } from 'node:path'
import Database from 'better-sqlite3'
import { afterAll, afterEach, beforeAll, describe, expect, test, vi } from 'vitest'
import type { IptvProvider } from '../src/core/catalog'
import type { CodeState } from '../src/device/account/api'
import { connectToDevice, startPlayer } from './player'
import { printed, type SharedCloud, sharedClouds } from './sharedClouds'

const endings: (() => Promise<unknown> | unknown)[] = []
afterEach(async () => {
  for (const end of endings.splice(0).reverse()) await end()
})

async function startDevice(options: Parameters<typeof startPlayer>[0] = {}) {
  const player = await startPlayer(options)
  const { device, close } = await connectToDevice(player.address)
  endings.push(player.stop, close)
  return { player, device, account: device.account }
}

/** Records the states that a window receives for the code it shows. */
function watch<Received>() {
  const states: CodeState<Received>[] = []
  return {
    listener: (state: CodeState<Received>) => void states.push(state),
    code: () =>
      vi.waitFor(() => {
        const state = states.at(-1)
        if (state?.phase !== 'waiting') throw new Error(`No code is shown: ${JSON.stringify(state)}`)
        return state.code
      }),
    received: () => vi.waitFor(() => expect(states.at(-1)).toMatchObject({ phase: 'received' })),
  }
}

describe.each(sharedClouds)('with $name', ({ isHere, start }) => {
  const tried = test.skipIf(!isHere)
  let cloud: SharedCloud | undefined
  beforeAll(async () => {
    if (isHere) cloud = await start()
  }, 600_000)
  afterAll(() => cloud?.stop())

  tried('two players share an account, and the phone sends a key and a list to the TV', async () => {
    const { address } = cloud!
    const phone = await startDevice({ device: 'phone', args: ['--cloud', address] })
    const tv = await startDevice({ device: 'tv', env: { TELVANE_CLOUD: address } })
    const user = await phone.account.registerWithEmail('eva@example.com', 'contraseña', 'phone')
    expect(await tv.account.signInWithEmail('eva@example.com', 'contraseña')).toEqual(user)

    await phone.device.search.saveUserGeminiKey(`AIza${'k'.repeat(20)}`)
    const key = watch<true>()
    await tv.account.handOvers.receiveAiKey(key.listener)
    expect(await phone.account.handOvers.sendAiKey(await key.code())).toBe('done')
    await key.received()

    const list = watch<IptvProvider>()
    await tv.account.handOvers.receiveList(list.listener)
    const { linking } = await phone.device.platform.webPages()
    const typed = { code: await list.code(), type: 'm3u', name: 'Casa', m3uUrl: 'http://tv.example/a.m3u' }
    await fetch(`${linking}/vincular`, { method: 'POST', body: new URLSearchParams(typed) })
    await list.received()
    expect(await tv.device.data.getAllProviders()).toMatchObject([{ name: 'Casa', isM3u: true }])
  })
})

test('a single player has its own cloud, and logs a link for replacing a forgotten password', async () => {
  const { player, account } = await startDevice()
  const user = await account.registerWithEmail('eva@example.com', 'olvidada', 'tablet')
  const link = printed(player.program.stdout!, /http:\S+\/password\S+/)
  await account.sendPasswordResetEmail('eva@example.com')
  const { href, origin, searchParams } = new URL(await link)
  expect(await (await fetch(href)).text()).toContain('Nueva contraseña')
  const form = { token: searchParams.get('token')!, password: 'recordada', repeated: 'recordada' }
  const saved = await fetch(`${origin}/password`, { method: 'POST', body: new URLSearchParams(form) })
  expect(await saved.text()).toContain('está cambiada')
  expect(await account.signInWithEmail('eva@example.com', 'recordada')).toEqual(user)
})

test('stores viewing progress in the account', async () => {
  const { player, device, account } = await startDevice()
  await account.registerWithEmail('eva@example.com', 'contraseña', 'tablet')
  const film = { providerId: 1, streamId: 'http://tv.test/1.mkv', type: 'movie', name: 'Faro' } as const
  await device.player.enqueueWatchProgress({ ...film, position: 120, duration: 5400 })
  const db = new Database(join(player.dataDir, 'cloud', 'cloud.db'), { readonly: true })
  endings.push(() => db.close())
  const kept = db.prepare("SELECT fields FROM Document WHERE collection LIKE '%/watch_progress'").pluck()
  await vi.waitFor(() =>
    expect(JSON.parse(String(kept.get()))).toMatchObject({ name: 'Faro', lastPosition: 120 }),
  )
})

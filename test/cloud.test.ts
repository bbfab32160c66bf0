import { join } from 'node:path'
import Database from 'better-sqlite3'
import { afterEach, describe, expect, test, vi } from 'vitest'
import type { CodeState } from '../src/device/account/api'
import { connectToDevice, startPlayer } from './player'
import { printed, sharedClouds } from './sharedClouds'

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

describe.each(sharedClouds)('with $cloud', ({ isHere, startCloud }) => {
  test.skipIf(!isHere)(
    'two players share an account, and one gives the other its key',
    { timeout: 300_000 },
    async () => {
      const cloud = await startCloud()
      endings.push(cloud.stop)
      const phone = await startDevice({ device: 'phone', args: ['--cloud', cloud.address] })
      const tv = await startDevice({ device: 'tv', env: { TELVANE_CLOUD: cloud.address } })
      const user = await phone.account.registerWithEmail('eva@example.com', 'contraseña', 'phone')
      expect(await tv.account.signInWithEmail('eva@example.com', 'contraseña')).toEqual(user)

      const seen: CodeState<true>[] = []
      await tv.account.handOvers.receiveAiKey(state => void seen.push(state))
      await phone.device.search.saveUserGeminiKey(`AIza${'k'.repeat(20)}`)
      await vi.waitFor(() => expect(seen.at(-1)?.phase).toBe('waiting'))
      const { code } = seen.at(-1) as { code: string }
      expect(await phone.account.handOvers.sendAiKey(code)).toBe('done')
      await vi.waitFor(() => expect(seen.at(-1)).toEqual({ phase: 'received', received: true }))
    },
  )
})

test('a player alone has a cloud of its own, and its log shows how to replace a forgotten password', async () => {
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

test('what somebody watches reaches the account', async () => {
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

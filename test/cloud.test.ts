import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { Readable } from 'node:stream'
import Database from 'better-sqlite3'
import { afterEach, expect, test, vi } from 'vitest'
import { connectToDevice, startPlayer } from './player'

const endings: (() => Promise<unknown> | unknown)[] = []
afterEach(async () => {
  for (const end of endings.splice(0).reverse()) await end()
})

/** What a program prints, until it has said something that matches. */
async function printed(output: Readable, pattern: RegExp): Promise<string> {
  let text = ''
  for await (const piece of output.iterator({ destroyOnReturn: false })) {
    text += piece
    const found = pattern.exec(text)
    if (found) return found[0]
  }
  throw new Error(`It ended without ${pattern}:\n${text}`)
}

async function startCloud() {
  const data = mkdtempSync(join(tmpdir(), 'telvane-cloud-'))
  const cloud = spawn(process.execPath, ['scripts/cloud.mjs', '--port', '0', '--data', data], {
    stdio: ['ignore', 'pipe', 'inherit'],
  })
  endings.push(async () => {
    cloud.kill()
    await once(cloud, 'exit')
    rmSync(data, { recursive: true, maxRetries: 10 })
  })
  return printed(cloud.stdout, /http:\S+/)
}

async function startDevice(options: Parameters<typeof startPlayer>[0] = {}) {
  const player = await startPlayer(options)
  const { device, close } = await connectToDevice(player.address)
  endings.push(player.stop, close)
  return { player, device, account: device.account }
}

test('two players share an account through one cloud', async () => {
  const cloud = await startCloud()
  const phone = await startDevice({ device: 'phone', args: ['--cloud', cloud] })
  const tv = await startDevice({ device: 'tv', env: { TELVANE_CLOUD: cloud } })
  const user = await phone.account.registerWithEmail('eva@example.com', 'contraseña', 'phone')
  expect(await tv.account.signInWithEmail('eva@example.com', 'contraseña')).toEqual(user)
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

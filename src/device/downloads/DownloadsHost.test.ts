import { mkdirSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { memorySecrets } from '../data/store.fixture'
import { AccountStore } from '../platform/accounts'
import { temporaryFolder } from '../platform/temporaryFolder.fixture'
import { DownloadsHost } from './DownloadsHost'

test('downloads follow their lists even if no window has asked for them, as on a TV', async () => {
  const folder = join(temporaryFolder(), 'offline_assets')
  const host = new DownloadsHost(folder, new AccountStore(memorySecrets()))
  onTestFinished(() => host.stop())
  expect(await host.itemsOf(7)).toEqual([])
  const film = { name: 'Marea', url: 'http://tv.example/marea?day=1', type: 'movie' as const }
  const record = { assetId: 'movie_1', title: film.name, sourceUrl: film.url, providerId: 7 }
  mkdirSync(folder)
  writeFileSync(join(folder, 'catalog.json'), JSON.stringify([{ ...record, streamType: 'movie' }]))
  expect(await host.itemsOf(7)).toEqual([film])
  const today = { ...film, url: 'http://tv.example/marea?day=2' }
  await host.follow(7, [{ from: film, to: today }])
  expect(await host.itemsOf(7)).toEqual([today])
})

import { expect, test, vi } from 'vitest'
import { newProvider } from '../core/catalog'
import { Device } from './device'
import { temporaryFolder } from './platform/temporaryFolder.fixture'

test('a service that fails to stop doesn’t keep others from closing, and the next start finds everything', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const dataDir = temporaryFolder()
  const start = () => Device.start({ kind: 'phone', manufacturer: '', dataDir, window: false })
  const device = await start()
  const { database, player } = device.parts
  await database.init()
  await database.data.saveProvider(newProvider({ isM3u: true, name: 'Casa' }))
  vi.spyOn(player, 'stop').mockRejectedValue(new Error('gone'))
  await device.stop()
  expect(() => database.data).toThrow()

  const again = await start()
  await again.parts.database.init()
  expect(await again.parts.database.data.getAllProviders()).toMatchObject([{ name: 'Casa' }])
  await again.stop()
})

import { readdirSync, readFileSync, rmSync, statSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test, vi } from 'vitest'
import { SecretStore } from './secrets'
import { temporaryFolder } from './temporaryFolder.fixture'

test('secrets survive a restart and aren’t readable in any file', async () => {
  const folder = temporaryFolder()
  const secrets = new SecretStore(folder)
  await Promise.all([
    secrets.write('provider-7', ' contraseña '),
    secrets.write('ai', 'key'),
    secrets.remove('ai'),
  ])

  const again = new SecretStore(folder)
  expect(await again.read('provider-7')).toBe(' contraseña ')
  expect(await again.read('ai')).toBeUndefined()
  for (const name of readdirSync(folder)) {
    expect(readFileSync(join(folder, name), 'latin1')).not.toMatch(/contrase|provider/)
    expect(statSync(join(folder, name)).mode & 0o777).toBe(0o600)
  }
})

test('without its key, the old file is kept aside, and new secrets can be stored', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  const folder = temporaryFolder()
  await new SecretStore(folder).write('pin', '1234')
  rmSync(join(folder, 'secrets.key'))

  const secrets = new SecretStore(folder)
  expect(await secrets.read('pin')).toBeUndefined()
  await secrets.write('pin', '9876')
  expect(await new SecretStore(folder).read('pin')).toBe('9876')
  expect(readdirSync(folder).filter(name => name.includes('unreadable'))).toHaveLength(1)
})

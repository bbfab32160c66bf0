import { once } from 'node:events'
import { chmodSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { kill, startProcess } from './childProcess.fixture'
import { claimDataFolder, DataFolderInUse } from './directories'
import { temporaryFolder } from './temporaryFolder.fixture'

test('a data folder has one process at a time, and is free again after a kill', {
  timeout: 30_000,
}, async () => {
  const folder = temporaryFolder()
  const other = await startProcess(
    `import { claimDataFolder } from '${join(import.meta.dirname, 'directories')}'
     claimDataFolder(process.argv[2])
     console.log('claimed')
     setInterval(() => globalThis.gc?.(), 50)`,
    folder,
  )
  expect(() => claimDataFolder(folder)).toThrow(DataFolderInUse)
  await kill(other)

  const claim = claimDataFolder(folder)
  expect(() => claimDataFolder(join(folder, '.'))).toThrow(/already runs on the data folder/)
  claim[Symbol.dispose]()
  claimDataFolder(folder)[Symbol.dispose]()
})

test('a folder that is no folder, or holds what belongs to others, is named with the way out', async () => {
  const folder = temporaryFolder()
  const file = join(folder, 'secrets.key')
  writeFileSync(file, '')
  expect(() => claimDataFolder(file)).toThrow(/can’t be used: .* Choose another with --data/)

  chmodSync(folder, 0o777)
  chmodSync(file, 0)
  // Nothing is closed to the administrator, who often runs tests.
  const refused = await startProcess(
    `import { claimDataFolder } from '${join(import.meta.dirname, 'directories')}'
     if (process.getuid() === 0) process.setuid(65534)
     try { claimDataFolder(process.argv[2]) } catch (error) { process.exitCode = error.message.includes('sudo chown') ? 3 : 4 }
     console.log('tried')`,
    folder,
  )
  if (refused.exitCode === null) await once(refused, 'exit')
  expect(refused.exitCode).toBe(3)
})

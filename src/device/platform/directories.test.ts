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

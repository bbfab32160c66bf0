import { once } from 'node:events'
import { chmodSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { expect, test } from 'vitest'
import { kill, startProcess } from './childProcess.fixture'
import { claimDataFolder, DataFolderInUse } from './directories'
import { temporaryFolder } from './temporaryFolder.fixture'

test('only one process at a time can use a data folder, which is free again after a kill', {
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

test('says what to do if the folder isn’t one, or contains files of other users', async () => {
  const folder = temporaryFolder()
  const file = join(folder, 'secrets.key')
  writeFileSync(file, '')
  expect(() => claimDataFolder(file)).toThrow(/can’t be used: .* Choose another with --data/)

  chmodSync(folder, 0o777)
  chmodSync(file, 0)
  expect(await claimAsOther(folder)).toContain('sudo chown')
})

test('ignores the folder that the system has on a separate disk', async () => {
  const folder = temporaryFolder()
  mkdirSync(join(folder, 'lost+found'), { mode: 0 })
  chmodSync(folder, 0o777)
  expect(await claimAsOther(folder)).toBe('')
})

/**
 * Claims the folder in another process, and returns the error message or "". If root runs the tests, the process
 * changes to another user, because root can open any folder.
 */
async function claimAsOther(folder: string) {
  const answer = join(temporaryFolder(), 'refused')
  writeFileSync(answer, 'no answer')
  chmodSync(dirname(answer), 0o777)
  chmodSync(answer, 0o666)
  const other = await startProcess(
    `import { writeFileSync } from 'node:fs'
     import Database from 'better-sqlite3'
     import koffi from 'koffi'
     import { claimDataFolder } from '${join(import.meta.dirname, 'directories')}'
     // Loads all of the library, because the other user may not be able to read this folder.
     new Database(':memory:').close()
     // Node's own "setuid" refuses with Debian's version of Node.
     if (process.getuid() === 0) koffi.load('libc.so.6').func('int setuid(unsigned int user)')(65534)
     let refused = ''
     try { claimDataFolder(process.argv[2]) } catch (error) { refused = error.message }
     writeFileSync('${answer}', refused)
     console.log('tried')
     process.exit()`,
    folder,
  )
  if (other.exitCode === null) await once(other, 'exit')
  return readFileSync(answer, 'utf8')
}

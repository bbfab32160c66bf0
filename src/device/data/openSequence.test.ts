/*
 * Checks which folders and size limits `openWithRecovery` tries, in which order, and what becomes
 * of the old files. `opening` writes the files of a store into a temporary folder and starts the
 * sequence with a fake engine that follows a list of behaviours and records each try. Time comes
 * from a manual clock, which `ended` advances until the opening has settled, so pauses and time
 * limits of many seconds pass without real waiting.
 */
import { existsSync, readFileSync, writeFileSync } from 'node:fs'
import { dirname, join, relative } from 'node:path'
import { expect, test } from 'vitest'
import { ManualClock } from '../../core/clock'
import { openDirectories } from '../platform/directories'
import { temporaryFolder } from '../platform/temporaryFolder.fixture'
import { dataFileName, openWithRecovery } from './openSequence'

/** What the engine does when opening: succeed, answer much too late, or fail with a code. */
type Behaviour = 'opens' | 'hangs' | `SQLITE_${string}`

interface Setting {
  isTvDevice?: boolean
  /** One per attempt; the last one repeats. */
  behaviours: Behaviour[]
  stored?: boolean
  /**
   * An empty text makes a store that has lost its content, with an equally empty journal.
   */
  content?: string
  storedInDocuments?: boolean
}

function opening({ isTvDevice = false, behaviours, stored = false, ...files }: Setting) {
  const { content = 'old store', storedInDocuments = false } = files
  const directories = openDirectories(temporaryFolder())
  const dataFile = join(directories.support, dataFileName)
  if (stored) for (const part of ['', '-wal']) writeFileSync(dataFile + part, content && content + part)
  if (storedInDocuments) writeFileSync(join(directories.documents, dataFileName), 'store')
  const clock = new ManualClock()
  const cancel = new AbortController()
  const tries: string[] = []
  const closed: string[] = []
  const engine = {
    // Ignores the abort signal, so a hanging call still opens its store later, as a slow disk
    // might.
    async open(file: string, maxSizeMiB: number) {
      const behaviour = behaviours.length > 1 ? behaviours.shift()! : behaviours[0]!
      const name = `${relative(directories.root, dirname(file))} ${maxSizeMiB}`
      // Recorded before the outcome is decided, so failed tries count, too.
      tries.push(name)
      // Longer than the time limits for opening, 25 s on phones and 30 s on TVs.
      if (behaviour === 'hangs') await new Promise<void>(resolve => clock.after(100_000, resolve))
      else if (behaviour !== 'opens') throw Object.assign(new Error(behaviour), { code: behaviour })
      // The name also serves as the store, so a result such as "support 768" tells which try
      // succeeded.
      return name
    },
    query: async () => {},
    close: async (store: string) => void closed.push(store),
  }
  const result = openWithRecovery({ engine, directories, isTvDevice, clock, signal: cancel.signal })
  // Turns a failure into its message, so that tests can compare it like any other result.
  const outcome = result.catch((error: Error) => error.message)
  /** Advances the clock until the opening has ended. */
  const ended = async () => {
    let isOver = false
    outcome.then(() => {
      isOver = true
    })
    while (!isOver) {
      // Lets promises and file operations move on before each step of 50 ms; they don't depend on
      // the manual clock.
      await new Promise(setImmediate)
      clock.advance(50)
    }
    return outcome
  }
  return { ended, tries, closed, cancel, clock, dataFile, startedAt: clock.now() }
}

const phoneFolders = ['support', 'documents', 'temporary/local_db']

test('opens a working store immediately', async () => {
  const { ended, clock, startedAt } = opening({ behaviours: ['opens'], stored: true })
  expect(await ended()).toEqual({ store: 'support 1024' })
  // Leaves room for one step of the clock, but not for the shortest pause in the sequence, 300 ms.
  expect(clock.now() - startedAt).toBeLessThan(100)
})

// Waiting for a lock doesn't use up attempts, so ten tries are possible where a phone otherwise
// has two and a TV three. Too little memory lowers the limit within a single attempt: 1024, 768,
// 512.
test.each<[string, Setting, string[]]>([
  [
    'a long lock by another program',
    { behaviours: [...Array(9).fill('SQLITE_BUSY'), 'opens'], stored: true },
    Array(10).fill('support 1024'),
  ],
  [
    'a long lock on a TV',
    { behaviours: [...Array(9).fill('SQLITE_BUSY_SNAPSHOT'), 'opens'], stored: true, isTvDevice: true },
    Array(10).fill('support 384'),
  ],
  [
    'too little memory on a phone',
    { behaviours: ['SQLITE_NOMEM', 'SQLITE_NOMEM', 'opens'] },
    ['support 1024', 'support 768', 'support 512'],
  ],
  [
    'too little memory on a TV',
    { behaviours: ['SQLITE_NOMEM', 'opens'], isTvDevice: true },
    ['support 384', 'support 128'],
  ],
  [
    'an engine that hangs',
    { behaviours: ['hangs', 'opens'], stored: true },
    ['support 1024', 'support 1024'],
  ],
  [
    'a folder where no store can be created',
    { behaviours: ['SQLITE_CANTOPEN', 'SQLITE_CANTOPEN', 'opens'] },
    ['support 1024', 'support 1024', 'documents 1024'],
  ],
])('recovers from %s without losing anything', async (_title, setting, expected) => {
  const { ended, tries, dataFile } = opening(setting)
  // `toEqual` accepts an undefined `lost`, but would fail if the sequence reported a loss.
  expect(await ended()).toEqual({ store: expected.at(-1) })
  expect(tries).toEqual(expected)
  if (setting.stored) expect(readFileSync(dataFile, 'utf8')).toBe('old store')
})

// A broken store isn't tried twice: after one failure the empty one is opened with the reset size,
// 512 on phones and 384 on TVs.
test.each<[string, Setting, string[]]>([
  ['broken', { behaviours: ['SQLITE_CORRUPT', 'opens'], stored: true }, ['support 1024', 'support 512']],
  [
    'broken on a TV',
    { behaviours: ['SQLITE_NOTADB', 'opens'], stored: true, isTvDevice: true },
    ['support 384', 'support 384'],
  ],
])('replaces a store that is %s with an empty one, and sets it aside', async (_title, setting, expected) => {
  const { ended, tries, dataFile } = opening(setting)
  expect(await ended()).toMatchObject({ lost: 'broken' })
  expect(tries).toEqual(expected)
  // The fake engine creates no files, so nothing is left under the usual name once the old store
  // has been moved.
  expect(existsSync(dataFile)).toBe(false)
  const aside = join(dirname(dataFile), 'telvane-old.db')
  expect([aside, `${aside}-wal`].map(file => readFileSync(file, 'utf8'))).toEqual([
    'old store',
    'old store-wal',
  ])
})

// The numbers count all tries. Too little memory takes four sizes in each of two attempts, which
// makes 8. A broken store takes one try, and one more for its replacement. Without a store, a lock
// isn't waited for: three folders get two attempts each, then one each for an empty store, which
// makes 9.
test.each<[string, Setting, number]>([
  ['a disk that doesn’t respond', { behaviours: ['hangs'], stored: true }, 2],
  ['a disk that doesn’t respond on a TV', { behaviours: ['hangs'], stored: true, isTvDevice: true }, 3],
  ['a disk error', { behaviours: ['SQLITE_IOERR_READ'], stored: true }, 2],
  ['a full disk', { behaviours: ['SQLITE_FULL'], stored: true }, 2],
  ['too little memory', { behaviours: ['SQLITE_IOERR_NOMEM'], stored: true }, 8],
  ['a broken store that can’t be replaced', { behaviours: ['SQLITE_CORRUPT'], stored: true }, 2],
  ['no usable folder', { behaviours: ['SQLITE_BUSY'] }, 2 * phoneFolders.length + phoneFolders.length],
])('reports %s and leaves the old store in place', async (_title, setting, count) => {
  const { ended, tries, dataFile } = opening(setting)
  expect(await ended()).toMatch(/SQLITE_|didn't open in/)
  expect(tries).toHaveLength(count)
  // In the broken case the store was set aside and moved back, so its content is compared as well.
  // Without a store, no file may exist.
  expect(existsSync(dataFile) && readFileSync(dataFile, 'utf8')).toBe(setting.stored ? 'old store' : false)
})

test('reports an emptied store as lost, but finds one in another folder', async () => {
  const { ended } = opening({ behaviours: ['opens'], stored: true, content: '' })
  expect(await ended()).toMatchObject({ lost: 'emptied' })
  // The search prefers a folder whose file has content, so the empty file in the first folder is
  // passed over and nothing counts as lost.
  const elsewhere = opening({ behaviours: ['opens'], stored: true, content: '', storedInDocuments: true })
  expect(await elsewhere.ended()).toEqual({ store: 'documents 1024' })
})

test('a cancelled opening stops, and closes the store if it still opens', async () => {
  const { ended, tries, closed, cancel, clock } = opening({ behaviours: ['hangs'], stored: true })
  // Gives the sequence time to call the engine, so that the abort meets an opening under way.
  await new Promise(setImmediate)
  cancel.abort(new Error('called off'))
  expect(await ended()).toBe('called off')
  // Reaches the end of the hang: the engine now opens the store after all, and the sequence has to
  // close it.
  await clock.advanceSettled(100_000)
  expect([tries, closed]).toEqual([['support 1024'], ['support 1024']])
})

import { chmodSync, mkdtempSync, readdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, onTestFinished, test, vi } from 'vitest'
import { startCloud } from './cloud.fixture'
import { openDatabase } from './database'

function openFolder() {
  const folder = mkdtempSync(join(tmpdir(), 'cloud-'))
  onTestFinished(() => rmSync(folder, { recursive: true }))
  return { folder, file: join(folder, 'cloud.db') }
}

/** Fills many pages of the database with accounts, then overwrites ten pages in the middle of the file. */
function damageInside(file: string) {
  const db = openDatabase(file)
  const add = db.prepare("INSERT INTO User (uid, email, createdAt) VALUES (?, ? || '@example.com', 0)")
  db.transaction(() => {
    for (let user = 0; user < 2000; user++) add.run(`user ${user}`, `user${user}`)
  })()
  db.close()
  const content = readFileSync(file)
  content.fill(0x5a, 4096 * 10, 4096 * 20)
  writeFileSync(file, content)
}

test.each<[string, (file: string) => void]>([
  ['is no database', file => writeFileSync(file, 'no database'.repeat(1000))],
  ['is damaged inside', damageInside],
])('a file that %s is kept, and people can register again', (_, damage) => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const { folder, file } = openFolder()
  damage(file)
  const db = openDatabase(file)
  expect(db.prepare('SELECT * FROM User').all()).toEqual([])
  db.close()
  expect(readdirSync(folder)).toContainEqual(expect.stringMatching(/^cloud\.db\.unreadable-\d+$/))
})

test('only one service at a time can use a folder', () => {
  const { folder, file } = openFolder()
  const { cloud } = startCloud({ file })
  expect(() => startCloud({ file })).toThrow(`already runs on the data folder ${folder}`)
  cloud.close()
  startCloud({ file })
})

test('nobody else on the machine can read the accounts, whatever folder they are in', () => {
  const { folder, file } = openFolder()
  chmodSync(folder, 0o755)
  writeFileSync(file, '', { mode: 0o644 })
  const db = openDatabase(file)
  const rights = readdirSync(folder).map(name => statSync(join(folder, name)).mode & 0o777)
  db.close()
  expect(rights).toEqual([0o600, 0o600, 0o600])
})

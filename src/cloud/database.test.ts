import { mkdtempSync, readdirSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { openDatabase } from './database'

test('a broken file is kept, and people can register again', () => {
  const folder = mkdtempSync(join(tmpdir(), 'cloud-'))
  onTestFinished(() => rmSync(folder, { recursive: true }))
  const file = join(folder, 'cloud.db')
  writeFileSync(file, 'no database'.repeat(1000))
  const db = openDatabase(file)
  expect(db.prepare('SELECT * FROM User').all()).toEqual([])
  db.close()
  expect(readdirSync(folder)).toContainEqual(expect.stringMatching(/^cloud\.db\.unreadable-\d+$/))
})

import { expect, onTestFinished, test } from 'vitest'
import { systemClock } from '../../core/clock'
import { Connection } from './connection'
import { openTestStore } from './store.fixture'

test('while another thread is writing, reads are answered and writes wait their turn', async () => {
  const { connection, storeOptions, provider } = await openTestStore({ clock: systemClock })
  const other = new Connection(storeOptions)
  onTestFinished(() => other.close())
  const rename = (name: string) => connection.run('UPDATE IptvProvider SET name = ?', name)
  const nameOf = () => other.get('SELECT name FROM IptvProvider')

  connection.db.exec('BEGIN IMMEDIATE')
  rename('Half done')
  const waiting = other.writeTxn(() => other.run(`UPDATE IptvProvider SET name = name || '!'`))
  await new Promise(resolve => setTimeout(resolve, 20))
  expect(nameOf()).toEqual({ name: provider.name })
  rename('Done')
  connection.db.exec('COMMIT')
  await waiting
  expect(nameOf()).toEqual({ name: 'Done!' })
})

test('a failed write leaves nothing behind', async () => {
  const { connection, provider } = await openTestStore()
  const failing = connection.writeTxn(() => {
    connection.run(`UPDATE IptvProvider SET name = 'x'`)
    throw new Error('no')
  })
  await expect(failing).rejects.toThrow('no')
  expect(connection.get('SELECT name FROM IptvProvider')).toEqual({ name: provider.name })
})

import { expect, test } from 'vitest'
import { DeviceLock } from './deviceLock'

test('after five wrong codes, even the right one has to wait', async () => {
  let now = 1_000_000
  const lock = new DeviceLock('2580', () => now)
  for (const code of ['', '0000', '1111', '2222']) expect(await lock.opensWith(code)).toBe(false)
  expect(await lock.opensWith('2580')).toBe(true)

  for (const code of ['0', '1', '2', '3', '4']) await lock.opensWith(code)
  expect([await lock.isLockedOut(), await lock.opensWith('2580')]).toEqual([true, false])
  now += 30_000
  expect([await lock.isLockedOut(), await lock.opensWith('2580')]).toEqual([false, true])
})

test('nothing unlocks a device without a code', async () => {
  const lock = new DeviceLock()
  expect([await lock.isEnrolled(), await lock.opensWith('')]).toEqual([false, false])
})

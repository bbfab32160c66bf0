import { expect, test } from 'vitest'
import { Latest } from './latest'

test('only the latest request may use its response, and none after `end`', () => {
  const latest = new Latest()
  const first = latest.begin()
  const second = latest.begin()
  expect([first(), second()]).toEqual([false, true])
  latest.end()
  expect(second()).toBe(false)
})

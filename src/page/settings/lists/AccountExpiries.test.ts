import { expect, test } from 'vitest'
import { AccountExpiries } from './AccountExpiries'

test('forgets the date if an account was renewed without one, and keeps it if the server doesn’t respond', async () => {
  const answers = [1_924_991_999_000, undefined, null]
  const expiries = new AccountExpiries({ fetchXtreamExpiry: async () => answers.shift() })
  const seen = []
  while (answers.length) {
    await expiries.ask(7)
    seen.push(expiries.of(7))
    expiries.askAgain()
  }
  expect(seen).toEqual([1_924_991_999_000, 1_924_991_999_000, undefined])
})

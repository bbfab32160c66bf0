import { expect, test } from 'vitest'
import { PrematureEnds } from './prematureEnds'

test.each([
  [60, 120, true],
  [113, 120, true],
  [114, 120, false],
  [10, 29, false],
])('an end at %i s of %i s is premature: %s', (position, duration, expected) => {
  expect(new PrematureEnds(5).judge(position * 1000, duration * 1000, 0) !== undefined).toBe(expected)
})

test('ends 45 s apart are unrelated', () => {
  const ends = new PrematureEnds(2)
  const at = (second: number) => ends.judge(60_000, 120_000, second * 1000)
  expect([at(0), at(44), at(88)]).toEqual([
    { number: 1, isAllowed: true },
    { number: 2, isAllowed: true },
    { number: 3, isAllowed: false },
  ])
  expect(at(133)).toEqual({ number: 1, isAllowed: true })
})

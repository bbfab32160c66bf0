/*
 * Feeds whole key presses through the tile's key handler and checks both how often the action runs
 * and which phases count as used.
 */
import { expect, test } from 'vitest'
import type { KeyPress } from '../focus'
import { tileKeys } from './tileKeys'

/**
 * One long press: down, two repeats, then the release.
 */
const hold = (key: KeyPress['key']) =>
  (['down', 'repeat', 'repeat', 'up'] as const).map(phase => ({ key, phase, event: {} as KeyboardEvent }))

test.each([
  ['a held arrow keeps moving along the channels', true, 3],
  ['a held arrow leaves a film only once', false, 1],
])('%s', (_, repeats, moves) => {
  let moved = 0
  const onKey = tileKeys({ onRight: () => moved++ }, { repeats })
  // Without `repeats` the two repeats still return true, so they don't reach the grid and move the
  // focus. The release is never used.
  const used = hold('right').map(onKey)
  expect([moved, used]).toEqual([moves, [true, true, true, false]])
})

test('leaves keys without an action to the grid', () => {
  const onKey = tileKeys({}, { repeats: true })
  expect([...hold('up'), ...hold('left'), ...hold('back')].some(onKey)).toBe(false)
})

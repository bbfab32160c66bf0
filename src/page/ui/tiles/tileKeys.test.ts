import { expect, test } from 'vitest'
import type { KeyPress } from '../focus'
import { tileKeys } from './tileKeys'

const hold = (key: KeyPress['key']) =>
  (['down', 'repeat', 'repeat', 'up'] as const).map(phase => ({ key, phase, event: {} as KeyboardEvent }))

test.each([
  ['a held arrow runs along the channels', true, 3],
  ['and leaves a film once', false, 1],
])('%s', (_, repeats, moves) => {
  let moved = 0
  const onKey = tileKeys({ onRight: () => moved++ }, { repeats })
  const used = hold('right').map(onKey)
  expect([moved, used]).toEqual([moves, [true, true, true, false]])
})

test('what the screen gives no action for is left to the grid', () => {
  const onKey = tileKeys({}, { repeats: true })
  expect([...hold('up'), ...hold('left'), ...hold('back')].some(onKey)).toBe(false)
})

/*
 * Checks where arrows lead in a grid with a short last line and in a horizontal list.
 */
import { expect, test } from 'vitest'
import type { Direction } from '../focus/movement'
import { gridMove } from './gridMove'

// 0 1 2 3
// 4 5 6 7
// 8 9
test.each<[number, Direction, number | 'edge']>([
  [1, 'left', 0],
  [4, 'left', 'edge'],
  [3, 'right', 'edge'],
  [9, 'right', 9],
  [2, 'up', 'edge'],
  [9, 'up', 5],
  [5, 'down', 9],
  [7, 'down', 9],
  [8, 'down', 'edge'],
])('in a grid, from %i %s leads to %s', (from, direction, to) => {
  // Down from 7 aims at 11, past the last index, so it falls back to 9.
  expect(gridMove(from, direction, { count: 10, across: 4 })).toBe(to)
})

test.each<[number, Direction, number | 'edge']>([
  [0, 'left', 'edge'],
  [0, 'right', 1],
  [2, 'right', 'edge'],
  [1, 'up', 'edge'],
  [1, 'down', 'edge'],
])('in a horizontal list, from %i %s leads to %s', (from, direction, to) => {
  // With one cell per line, `index % 1` is 0, so Up and Down give 'edge'.
  expect(gridMove(from, direction, { count: 3, across: 1, horizontal: true })).toBe(to)
})

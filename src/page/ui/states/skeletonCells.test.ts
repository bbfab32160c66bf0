/*
 * Checks the cell count with the default gap of 8.
 */
import { expect, test } from 'vitest'
import { skeletonCellCount } from './skeletonCells'

const none = { left: 0, top: 0, right: 0, bottom: 0 }

// First case: cells are 193.6 by 290.4, so 600 / 298.4 rounds up to 3 rows, plus one: 4 * 5 = 20.
test.each([
  ['posters, five in a row', 1000, 600, 5, 2 / 3, none, 20],
  ['insets reduce the space', 1000, 600, 5, 2 / 3, { left: 10, top: 4, right: 10, bottom: 16 }, 15],
  ['no room for a cell', 20, 600, 5, 2 / 3, none, 0],
])('%s', (_, width, height, columns, ratio, padding, count) => {
  expect(skeletonCellCount(width, height, columns, ratio, padding)).toBe(count)
})

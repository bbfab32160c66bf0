import { expect, test } from 'vitest'
import { parseRangeHeader } from './rangeHeader'

test.each<[string | undefined, number[]?]>([
  ['bytes=0-', [0, 999]],
  ['bytes=10-19', [10, 19]],
  [' bytes= 10 - 19 ', [10, 19]],
  ['bytes=990-5000', [990, 999]],
  ['bytes=-200', [800, 999]],
  ['bytes=-5000', [0, 999]],
  ['bytes=0-99,200-299', [0, 99]],
  ['bytes=1000-', [1000, 999]],
  ['bytes=20-10', [20, 10]],
  ...['bytes=-0', 'bytes=-', 'bytes=abc-', 'bytes=5-x', 'bytes=1-2-3', 'items=0-10', '', undefined].map(
    (header): [string | undefined] => [header],
  ),
])('%s of 1000 bytes', (header, range) =>
  expect(parseRangeHeader(header, 1000)).toEqual(range && { start: range[0], end: range[1] }),
)

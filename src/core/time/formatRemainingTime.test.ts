import { expect, test } from 'vitest'
import { formatRemainingTime } from './formatRemainingTime'

test.each([
  [0, ''],
  [45, '−0m'],
  [59, '−0m'],
  [60, '−1m'],
  [3599, '−59m'],
  [3600, '−1h'],
  [3660, '−1h 1m'],
  [7325, '−2h 2m'],
])('%i s left: "%s"', (seconds, text) => expect(formatRemainingTime(seconds)).toBe(text))

import { expect, test } from 'vitest'
import { twoPaneMetrics } from './twoPaneMetrics'

test.each([
  [980, 'tabletLandscape', 411.6, 552.4, false],
  [979, 'tabletLandscape', 391.6, 571.4, true],
  [1120, 'tabletLandscape', 448, 656, false],
  [1400, 'tabletLandscape', 518, 866, false],
  [10, 'mobile', 4, 0, true],
  [-5, 'mobile', 0, 0, true],
  [992, 'tv', 287.68, 688.32, false],
] as const)('%i px on %s', (available, deviceClass, leftWidth, rightWidth, compact) => {
  const metrics = twoPaneMetrics(available, deviceClass)
  expect(metrics.leftWidth).toBeCloseTo(leftWidth)
  expect(metrics.rightWidth).toBeCloseTo(rightWidth)
  expect(metrics.compact).toBe(compact)
})

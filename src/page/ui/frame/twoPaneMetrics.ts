import type { AdaptiveDeviceClass } from '../../window/layout'

export interface TwoPaneMetrics {
  leftWidth: number
  rightWidth: number
  /** True if both panes together have less than 980 px. */
  compact: boolean
}

const paneGap = 16

/** Divides the width inside the padding between the two panes. */
export function twoPaneMetrics(available: number, deviceClass: AdaptiveDeviceClass): TwoPaneMetrics {
  const width = Math.max(0, available)
  const compact = width < 980
  const leftWidth = width * leftShare()
  return { leftWidth, rightWidth: Math.max(0, width - leftWidth - paneGap), compact }

  function leftShare(): number {
    if (deviceClass === 'tv') return 0.29
    if (compact) return 0.4
    if (width >= 1400) return 0.37
    return width >= 1120 ? 0.4 : 0.42
  }
}

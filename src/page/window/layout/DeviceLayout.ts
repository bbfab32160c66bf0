export type AdaptiveDeviceClass = 'mobile' | 'tabletPortrait' | 'tabletLandscape' | 'tv'

/** The layout to which every screen adapts. */
export interface DeviceLayout {
  readonly deviceClass: AdaptiveDeviceClass
  /** The width of the window, not its shorter side. */
  readonly width: number
  /** True for TVs, and for large windows. They show the TV shell, which is controlled with the remote. */
  readonly tvLayout: boolean
}

export function resolveDeviceLayout(width: number, height: number, isTvDevice: boolean): DeviceLayout {
  const shorter = Math.min(width, height)
  const landscape = width > height
  const tvLike = isTvDevice || (landscape && shorter >= 720 && width >= 1100)
  return { deviceClass: deviceClassOf(), width, tvLayout: tvLike || shorter >= 960 }

  function deviceClassOf(): AdaptiveDeviceClass {
    if (tvLike) return 'tabletLandscape'
    if (shorter >= 960) return 'tv'
    if (shorter < 600) return 'mobile'
    return landscape ? 'tabletLandscape' : 'tabletPortrait'
  }
}

/** True if lists have a panel beside them. Tablets then also show a side rail instead of the bottom bar. */
export const usesLandscapeLayout = ({ deviceClass, tvLayout }: DeviceLayout): boolean =>
  tvLayout || deviceClass === 'tabletLandscape'

export const isLargeTvScreen = ({ tvLayout, width }: DeviceLayout): boolean => tvLayout && width >= 1920

/** Size of running text in forms, sign-in and dialogs. */
export function formBaseTextSize(layout: DeviceLayout): number {
  if (layout.tvLayout) return isLargeTvScreen(layout) ? 19 : 17
  return layout.deviceClass === 'tabletLandscape' ? 15 : 14
}

/** Size of text inside input fields. */
export function formTextSizeFor(layout: DeviceLayout): number {
  if (!layout.tvLayout) return 12
  return isLargeTvScreen(layout) ? 15 : 14
}

export function dialogTitleSize(layout: DeviceLayout): number {
  if (layout.tvLayout) return isLargeTvScreen(layout) ? 24 : 22
  return layout.deviceClass === 'tabletLandscape' ? 18 : 17
}

/** How prominent a control of the player is. */
export type ControlEmphasis = 'primary' | 'secondary' | 'tertiary'

interface ControlSize {
  box: number
  icon: number
  radius: number
  text: number
  /** Horizontal padding of a pill's text. */
  padding: number
}

const regular: Record<ControlEmphasis, ControlSize> = {
  primary: { box: 44, icon: 20, radius: 14, text: 13, padding: 14 },
  secondary: { box: 40, icon: 18, radius: 12, text: 12, padding: 12 },
  tertiary: { box: 36, icon: 17, radius: 10, text: 11, padding: 10 },
}

const compact: Record<ControlEmphasis, ControlSize> = {
  primary: { box: 38, icon: 18, radius: 12, text: 12, padding: 11 },
  secondary: { box: 36, icon: 16, radius: 10, text: 11, padding: 10 },
  tertiary: { box: 32, icon: 15, radius: 8, text: 10, padding: 8 },
}

export const controlSize = (emphasis: ControlEmphasis, isCompact: boolean): ControlSize =>
  (isCompact ? compact : regular)[emphasis]

const shares = {
  primary: { icon: 92, fill: 55, border: 30 },
  secondary: { icon: 78, fill: 45, border: 22 },
  tertiary: { icon: 62, fill: 34, border: 16 },
}

/** Opacities in percent, higher for active controls. */
export function controlShares(emphasis: ControlEmphasis, active: boolean) {
  const { icon, fill, border } = shares[emphasis]
  return active ? { icon: icon + 8, fill: fill + 15, border: border + 25 } : { icon, fill, border }
}

/** Space between a control and the edge of its touch area, which is at least 44 px wide. */
const roomAround = (emphasis: ControlEmphasis, isCompact: boolean) =>
  Math.max(0, 44 - controlSize(emphasis, isCompact).box) / 2

/** Margin between two neighbouring controls, less the space that their touch areas already leave between them. */
export function controlSpacing(left: ControlEmphasis, right: ControlEmphasis, isCompact: boolean): number {
  const between = isCompact ? 6 : 8
  return Math.max(0, between - roomAround(left, isCompact) - roomAround(right, isCompact))
}

export const isCompactControls = (width: number, height: number): boolean =>
  Math.min(width, height) < 960 && width < 720

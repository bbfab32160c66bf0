import type { DeviceLayout } from '../../window/layout'

export type DeclarationLayout = 'mobile' | 'tabletPortrait' | 'tv'

/**
 * Chooses the layout of the declaration. Landscape windows at least 480 px high use the TV's layout, because they have
 * room for the introduction beside the text.
 */
export function resolveResponsibleUseLayoutKind(
  { tvLayout }: Pick<DeviceLayout, 'tvLayout'>,
  width: number,
  height: number,
): DeclarationLayout {
  const shorter = Math.min(width, height)
  if (tvLayout || shorter < 1 || (width > height && shorter >= 480)) return 'tv'
  return shorter >= 600 ? 'tabletPortrait' : 'mobile'
}

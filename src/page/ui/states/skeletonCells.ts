import type { GridInsets } from '../lists/insets'

/** Enough cells to fill the visible area, plus one more row. */
export function skeletonCellCount(
  width: number,
  height: number,
  columns: number,
  childAspectRatio: number,
  padding: GridInsets,
  gap = 8,
): number {
  const cellWidth = (width - padding.left - padding.right - (columns - 1) * gap) / columns
  if (cellWidth <= 0) return 0
  const cellHeight = cellWidth / childAspectRatio
  const rows = Math.ceil(Math.max(0, height - padding.top - padding.bottom) / (cellHeight + gap)) + 1
  return columns * rows
}

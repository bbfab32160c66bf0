import { insetsOf } from './insets'
import { VirtualCells, type VirtualCellsProps } from './VirtualCells'

interface Props<Item> extends VirtualCellsProps<Item> {
  columns: number
  /** Width of a cell divided by its height. */
  aspectRatio?: number
  /** A fixed height, instead of `aspectRatio`. */
  cellHeight?: number
}

/**
 * A grid of any length: only visible cells are on the page. Give it a `key` that changes with its content (section,
 * group, search), so that it starts at the top again.
 */
export function VirtualGrid<Item>({ columns, aspectRatio = 1, cellHeight, ...cells }: Props<Item>) {
  const { gap = 8, padding = 12 } = cells
  const { left, right } = insetsOf(padding)
  const lineSize = (_line: number, width: number) =>
    cellHeight ?? Math.max(1, (width - left - right - gap * (columns - 1)) / columns / aspectRatio)
  return <VirtualCells {...cells} across={columns} lineSize={lineSize} />
}

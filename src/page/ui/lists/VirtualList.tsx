import { VirtualCells, type VirtualCellsProps } from './VirtualCells'

interface Props<Item> extends VirtualCellsProps<Item> {
  /** Height of a row, or its width in a horizontal list. */
  itemSize: number | ((index: number) => number)
  horizontal?: boolean
}

/** A vertical or horizontal list of any length: only visible rows are on the page. */
export function VirtualList<Item>({ itemSize, ...cells }: Props<Item>) {
  const lineSize = typeof itemSize === 'number' ? () => itemSize : itemSize
  return <VirtualCells {...cells} across={1} lineSize={lineSize} />
}

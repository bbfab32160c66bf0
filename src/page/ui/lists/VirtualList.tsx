import { VirtualCells, type VirtualCellsProps } from './VirtualCells'

interface Props<Item> extends VirtualCellsProps<Item> {
  /** Height of a row, or its width when the list runs sideways. */
  itemSize: number | ((index: number) => number)
  horizontal?: boolean
}

/** A list of any length, downwards or sideways: only what is in sight is on the page. */
export function VirtualList<Item>({ itemSize, ...cells }: Props<Item>) {
  const lineSize = typeof itemSize === 'number' ? () => itemSize : itemSize
  return <VirtualCells {...cells} across={1} lineSize={lineSize} />
}

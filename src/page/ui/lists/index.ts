export type { RenderItem } from './VirtualCells'
export { VirtualGrid } from './VirtualGrid'
export { VirtualList } from './VirtualList'

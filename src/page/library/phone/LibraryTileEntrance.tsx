import type { ReactNode } from 'react'
import { TileEntrance } from '../../ui/motion'

/** Makes the first 24 films or series appear in quick succession. Those further down are visible immediately. */
export const LibraryTileEntrance = ({ index, children }: { index: number; children: ReactNode }) =>
  index > 23 ? children : <TileEntrance delayMs={Math.min(12 * index, 140)}>{children}</TileEntrance>

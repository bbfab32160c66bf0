import type { ReactNode } from 'react'
import { TileEntrance } from '../../ui/motion'

/** Films and series appear in quick succession; those further down are visible immediately. */
export const LibraryTileEntrance = ({ index, children }: { index: number; children: ReactNode }) =>
  index > 23 ? children : <TileEntrance delayMs={Math.min(12 * index, 140)}>{children}</TileEntrance>

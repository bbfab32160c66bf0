import type { ReactNode } from 'react'
import { TileEntrance } from '../../ui/motion'

/** Films and series come in quickly one after the other; those further down are there at once. */
export const LibraryTileEntrance = ({ index, children }: { index: number; children: ReactNode }) =>
  index > 23 ? children : <TileEntrance delayMs={Math.min(12 * index, 140)}>{children}</TileEntrance>

import type { CSSProperties, ReactNode } from 'react'
import styles from './motion.module.css'

interface Props {
  children: ReactNode
  delayMs: number
  fade?: 'easeOut' | 'easeOutCubic'
}

/**
 * Makes a tile fade in and rise into place after `delayMs`, so that the tiles of a grid can appear one after another.
 */
export const TileEntrance = ({ children, delayMs, fade = 'easeOutCubic' }: Props) => (
  <div
    className={styles.entrance}
    style={
      {
        '--delay': `${delayMs}ms`,
        '--fade': fade === 'easeOut' ? 'var(--ease-out)' : 'var(--ease-out-cubic)',
      } as CSSProperties
    }
  >
    {children}
  </div>
)

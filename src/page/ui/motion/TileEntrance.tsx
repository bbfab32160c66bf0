import type { CSSProperties, ReactNode } from 'react'
import styles from './motion.module.css'

interface Props {
  children: ReactNode
  delayMs: number
  fade?: 'easeOut' | 'easeOutCubic'
}

/** Makes the tiles of a grid appear one after another: each fades in and rises into place. */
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

import type { CSSProperties, ReactNode } from 'react'
import styles from './SideRailItemEntrance.module.css'

/** Animates the rail items one after another from the top: each fades in and slides into place. */
export const SideRailItemEntrance = ({ index, children }: { index: number; children: ReactNode }) => (
  <div className={styles.entrance} style={{ '--index': index } as CSSProperties}>
    {children}
  </div>
)

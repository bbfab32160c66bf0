import type { CSSProperties, ReactNode } from 'react'
import styles from './SideRailItemEntrance.module.css'

/** Lets the items of the rail come in one after the other from the top: each fades in and slides into its place. */
export const SideRailItemEntrance = ({ index, children }: { index: number; children: ReactNode }) => (
  <div className={styles.entrance} style={{ '--index': index } as CSSProperties}>
    {children}
  </div>
)

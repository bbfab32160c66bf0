import type { ReactNode } from 'react'
import styles from './TvSafeArea.module.css'

/** Keeps a screen clear of the edges that a TV may cut off, and of anything that the system covers. */
export const TvSafeArea = ({ children }: { children: ReactNode }) => (
  <div className={styles.area}>{children}</div>
)

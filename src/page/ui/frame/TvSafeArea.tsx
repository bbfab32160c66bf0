import type { ReactNode } from 'react'
import styles from './TvSafeArea.module.css'

/** Keeps a whole screen clear of the edges of a TV picture, and of what the system covers. */
export const TvSafeArea = ({ children }: { children: ReactNode }) => (
  <div className={styles.area}>{children}</div>
)

import type { ReactNode } from 'react'
import styles from './TvActionBar.module.css'

/** The small actions beside a preview, which share the width. */
export const TvActionBar = ({ children }: { children: ReactNode }) => (
  <div className={styles.bar}>{children}</div>
)

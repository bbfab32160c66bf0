import type { ReactNode } from 'react'
import styles from './GlassCard.module.css'

/** A card that frames a form or the user's lists. */
export const GlassCard = ({ large, children }: { large?: boolean; children: ReactNode }) => (
  <div className={styles.rim} data-tv={large || undefined}>
    <div className={styles.face}>{children}</div>
  </div>
)

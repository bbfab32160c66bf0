import type { CSSProperties, ReactNode } from 'react'
import styles from '../text.module.css'

interface Props {
  lines: number
  className?: string
  children: ReactNode
}

/** Text that is cut off with an ellipsis after `lines` lines. */
export const CutText = ({ lines, className = '', children }: Props) => (
  <div className={`${styles.cut} ${className}`} style={{ '--lines': lines } as CSSProperties}>
    {children}
  </div>
)

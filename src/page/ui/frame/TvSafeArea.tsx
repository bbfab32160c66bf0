import type { CSSProperties, ReactNode } from 'react'
import styles from './TvSafeArea.module.css'

interface Props {
  children: ReactNode
  /** Pixels kept free left and right, in place of the usual share of the screen. */
  horizontalInset?: number
  verticalInset?: number
}

const px = (value: number | undefined) => (value === undefined ? undefined : `${value}px`)

/** Keeps a whole screen clear of the edges of a TV picture, and of what the system covers. */
export const TvSafeArea = ({ children, horizontalInset, verticalInset }: Props) => (
  <div
    className={styles.area}
    style={{ '--across': px(horizontalInset), '--down': px(verticalInset) } as CSSProperties}
  >
    {children}
  </div>
)

import { type ReactNode, useRef, useState } from 'react'
import { rowSwipe } from './rowSwipe'
import styles from './SwipeRow.module.css'

interface Props {
  children: ReactNode
  /** Where the finger goes. */
  toward: 'left' | 'right'
  /** Uncovered by the row on its way. */
  behind: ReactNode
  /** The row was let go far enough out. */
  onSwiped: () => void
  /** The row goes out altogether before `onSwiped` is called; otherwise it slides back. */
  removes?: boolean
}

/** A row that a finger can push aside. Up and down still scroll the list around it. */
export function SwipeRow({ children, behind, ...options }: Props) {
  const latest = useRef(options)
  latest.current = options
  const [swipe] = useState(() => rowSwipe(latest))
  return (
    <div className={styles.place}>
      <div className={styles.behind} data-toward={options.toward}>
        {behind}
      </div>
      <div className={styles.row} {...swipe}>
        {children}
      </div>
    </div>
  )
}

import { type ReactNode, useRef, useState } from 'react'
import { rowSwipe } from './rowSwipe'
import styles from './SwipeRow.module.css'

interface Props {
  children: ReactNode
  /** Direction of the swipe. */
  toward: 'left' | 'right'
  /** Revealed as the row moves. */
  behind: ReactNode
  /** Called after the user has pulled the row far enough, or fast enough, and let go. */
  onSwiped: () => void
  /** Makes the row slide out completely before `onSwiped` is called; otherwise it slides back. */
  removes?: boolean
}

/** A row that can be swiped aside. Moving up and down still scrolls the list around it. */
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

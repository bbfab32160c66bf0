import type { CSSProperties, ReactNode } from 'react'
import { useLingering } from '../../ui/motion'
import styles from './EdgePanel.module.css'

export interface EdgePanelPlace {
  edge: 'top' | 'bottom' | 'right'
  /** Height, or width at the right. */
  size: number
}

interface Props {
  place: EdgePanelPlace
  /** Nothing: the panel slides out with what it showed last. */
  content: ReactNode
  children: ReactNode
}

/** Makes room at one edge for a panel that slides in. */
export const EdgePanel = ({ place: { edge, size }, content, children }: Props) => {
  const { shown, leaving } = useLingering(content || undefined, 400)
  return (
    <div
      className={styles.place}
      data-edge={edge}
      data-open={(shown !== undefined && !leaving) || undefined}
      style={{ '--size': `${size}px` } as CSSProperties}
    >
      <div className={styles.main}>{children}</div>
      <div className={styles.panel} inert={leaving}>
        <div className={styles.content}>{shown}</div>
      </div>
    </div>
  )
}

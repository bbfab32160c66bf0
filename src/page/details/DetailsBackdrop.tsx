import type { ReactNode } from 'react'
import { Artwork } from '../ui/artwork/Artwork'
import styles from './DetailsBackdrop.module.css'

interface Props {
  picture?: string
  children: ReactNode
}

/** The picture behind a title's page on the TV, darkened behind the text. */
export const DetailsBackdrop = ({ picture, children }: Props) => (
  <div className={styles.page}>
    <div className={styles.picture}>
      <Artwork src={picture} fallback={null} />
    </div>
    <div className={styles.content}>{children}</div>
  </div>
)

import type { ReactNode } from 'react'
import { FocusScope } from '../../../ui/focus'
import { Icon } from '../../../ui/icons/Icon'
import styles from './panels.module.css'

interface Props {
  title: string
  width: number
  onClose: () => void
  children: ReactNode
}

/** A column at the right edge of the screen. Arrow keys don't move the focus out of it. */
export const TvSidePanelFrame = ({ title, width, onClose, children }: Props) => (
  <FocusScope label="tv_player_panel" className={styles.frame} style={{ width }}>
    <header className={styles.header}>
      <h2>{title}</h2>
      <div role="button" aria-label="Cerrar" className={styles.close} onClick={onClose}>
        <Icon name="close" size={18} />
      </div>
    </header>
    {children}
  </FocusScope>
)

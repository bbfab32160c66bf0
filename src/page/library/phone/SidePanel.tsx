import type { ReactNode } from 'react'
import { Icon } from '../../ui/icons/Icon'
import type { IconName } from '../../ui/icons/icons'
import styles from './SidePanel.module.css'

interface Props {
  icon: IconName
  heading: string
  children: ReactNode
}

/** Tablets in landscape: details of the chosen title, below its picture. */
export const SidePanel = ({ icon, heading, children }: Props) => (
  <div className={styles.panel}>
    <h3 className={styles.heading}>
      <Icon name={icon} size={14} />
      {heading}
    </h3>
    {children}
  </div>
)

/** Shown while no title is chosen. */
export const SidePanelHint = ({ text }: { text: string }) => (
  <div className={styles.panel}>
    <p className={styles.hint}>{text}</p>
  </div>
)

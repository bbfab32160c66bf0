import type { ReactNode } from 'react'
import styles from './settings.module.css'

/** Names a section, except on the TV, where the page above it does. */
export const SettingsSectionHeader = ({ title }: { title: string }) => (
  <h2 className={styles.sectionTitle}>{title}</h2>
)

interface SettingsSectionCardProps {
  children: ReactNode
  /** What matters most on the page: it stands out a little. */
  highlighted?: boolean
}

/** Holds the rows of a section, with a line between them. On the TV they stand free. */
export const SettingsSectionCard = ({ children, highlighted }: SettingsSectionCardProps) => (
  <div className={styles.card} data-highlighted={highlighted || undefined}>
    {children}
  </div>
)

import type { ReactNode } from 'react'
import styles from './settings.module.css'

/** Names a section, except on the TV, where the page above it does. */
export const SettingsSectionHeader = ({ title }: { title: string }) => (
  <h2 className={styles.sectionTitle}>{title}</h2>
)

/** Holds the rows of a section, with a line between them. On the TV they stand free. */
export const SettingsSectionCard = ({ children }: { children: ReactNode }) => (
  <div className={styles.card}>{children}</div>
)

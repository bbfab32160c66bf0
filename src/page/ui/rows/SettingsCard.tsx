import type { ReactNode } from 'react'
import styles from './settings.module.css'

/** The heading of a section. Hidden on the TV, where the page has its own heading. */
export const SettingsSectionHeader = ({ title }: { title: string }) => (
  <h2 className={styles.sectionTitle}>{title}</h2>
)

/** Contains the rows of a section, with lines between them. On the TV there is no card around them. */
export const SettingsSectionCard = ({ children }: { children: ReactNode }) => (
  <div className={styles.card}>{children}</div>
)

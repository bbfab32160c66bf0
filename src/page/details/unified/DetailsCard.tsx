import type { ReactNode } from 'react'
import styles from './DetailsCard.module.css'

/** A section of a title's page. */
export const DetailsCard = ({ label, children }: { label: string; children: ReactNode }) => (
  <section className={styles.card}>
    <h2 className={styles.label}>{label}</h2>
    {children}
  </section>
)

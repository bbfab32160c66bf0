import type { ReactNode } from 'react'
import styles from './IntroPanes.module.css'

interface Props {
  /** What this is about. */
  intro: ReactNode
  /** What is asked of the user. */
  children: ReactNode
  className?: string
  /** In the measures of the TV. */
  tv?: boolean
}

/** First steps on wide screens: left an introduction, right what is to be done, with a thin line between them. */
export const IntroPanes = ({ intro, children, className = '', tv }: Props) => (
  <div className={`${styles.panes} ${className}`} data-tv={tv || undefined}>
    <aside className={styles.intro}>{intro}</aside>
    <div className={styles.line} />
    <div className={styles.task}>{children}</div>
  </div>
)

interface IntroRowProps {
  icon: ReactNode
  title: string
  subtitle: string
}

/** One thing worth knowing, with its icon in a small box. */
export const IntroRow = ({ icon, title, subtitle }: IntroRowProps) => (
  <div className={styles.row}>
    <div className={styles.icon}>{icon}</div>
    <div>
      <h3 className={styles.title}>{title}</h3>
      <p className={styles.subtitle}>{subtitle}</p>
    </div>
  </div>
)

import type { ReactNode } from 'react'
import { AppLogo } from '../brand/AppLogo'
import { BrandWordmark } from '../brand/BrandWordmark'
import styles from './IntroPanes.module.css'

interface Props {
  /** What this is about, below the brand. */
  intro: ReactNode
  /** What is asked of the user. */
  children: ReactNode
  className?: string
  /** In the measures of the TV. */
  tv?: boolean
}

/**
 * First steps on wide screens: left an introduction, right what is to be done, with a thin line between them. The brand
 * stands in the same place on each of them, so that it stays while one follows the other.
 */
export const IntroPanes = ({ intro, children, className = '', tv }: Props) => (
  <div className={`${styles.panes} ${className}`} data-tv={tv || undefined}>
    <aside className={styles.intro}>
      <AppLogo size="var(--intro-logo)" />
      <div className={styles.name}>
        <BrandWordmark fontSize="var(--intro-name)" letterSpacing="var(--intro-spacing)" />
      </div>
      {intro}
    </aside>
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

import type { ReactNode } from 'react'
import { AppLogo } from '../brand/AppLogo'
import { BrandWordmark } from '../brand/BrandWordmark'
import styles from './IntroPanes.module.css'

interface Props {
  /** Introduction below the brand. */
  intro: ReactNode
  /** What the user has to do. */
  children: ReactNode
  className?: string
  /** Uses the sizes for the TV. */
  tv?: boolean
}

/**
 * Sign-in and similar screens on wide windows: an introduction on the left, the user's task on the right, and a thin
 * line between them. The brand has the same position on all these screens, so that it doesn't move from one to the
 * next.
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

/** A row of the introduction: a fact worth knowing, with its icon in a small box. */
export const IntroRow = ({ icon, title, subtitle }: IntroRowProps) => (
  <div className={styles.row}>
    <div className={styles.icon}>{icon}</div>
    <div>
      <h3 className={styles.title}>{title}</h3>
      <p className={styles.subtitle}>{subtitle}</p>
    </div>
  </div>
)

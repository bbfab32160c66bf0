import styles from './brand.module.css'

interface SectionHeadingProps {
  overline: string
  title: string
  subtitle: string
  centred?: boolean
}

/** Opens a card: what it belongs to, what it is, what it is for. */
export const SectionHeading = ({ overline, title, subtitle, centred }: SectionHeadingProps) => (
  <header className={styles.heading} data-centred={centred || undefined}>
    <span className={styles.overline}>{overline}</span>
    <h2 className={styles.headingTitle}>{title}</h2>
    <p className={styles.subtitle}>{subtitle}</p>
  </header>
)

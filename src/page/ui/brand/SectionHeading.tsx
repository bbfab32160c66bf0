import styles from './brand.module.css'

interface SectionHeadingProps {
  overline: string
  title: string
  subtitle: string
  centred?: boolean
}

/** Heading of a card: the area it belongs to, its name and its purpose. */
export const SectionHeading = ({ overline, title, subtitle, centred }: SectionHeadingProps) => (
  <header className={styles.heading} data-centred={centred || undefined}>
    <span className={styles.overline}>{overline}</span>
    <h2 className={styles.headingTitle}>{title}</h2>
    <p className={styles.subtitle}>{subtitle}</p>
  </header>
)

import styles from './ImportStatusDot.module.css'

interface Props {
  importing: boolean
  tooltip?: string
}

/** Breathes in amber while a list comes in, and is a steady red otherwise. */
export const ImportStatusDot = ({ importing, tooltip }: Props) => (
  <i className={styles.dot} data-importing={importing || undefined} title={tooltip} />
)

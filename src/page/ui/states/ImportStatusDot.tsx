import styles from './ImportStatusDot.module.css'

interface Props {
  importing: boolean
  tooltip?: string
}

/** Pulses in amber while a list is being imported. Otherwise it is a steady red, which doesn't mean an error. */
export const ImportStatusDot = ({ importing, tooltip }: Props) => (
  <i className={styles.dot} data-importing={importing || undefined} title={tooltip} />
)

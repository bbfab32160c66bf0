/*
 * Shows a label styled as a divider between parts of a page.
 */
import styles from './brand.module.css'

export const LabeledDivider = ({ label }: { label: string }) => <div className={styles.divider}>{label}</div>

import { ProgressRing } from '../ui/states/ProgressRing'
import styles from './start.module.css'

/** Shown during a short wait before the next screen. */
export const ProgressPage = () => (
  <div className={styles.progress}>
    <ProgressRing />
  </div>
)

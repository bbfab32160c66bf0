import { ProgressRing } from '../ui/states/ProgressRing'
import styles from './start.module.css'

/** Something short is going on before the next screen. */
export const ProgressPage = () => (
  <div className={styles.progress}>
    <ProgressRing />
  </div>
)

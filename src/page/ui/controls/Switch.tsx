import styles from './Switch.module.css'

/** Shows on or off. The row around it is what is pressed: see `SwitchRow`. */
export const Switch = ({ on }: { on: boolean }) => (
  <span className={styles.switch} data-on={on || undefined} />
)

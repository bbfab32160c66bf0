import styles from './Switch.module.css'

/** Only shows on or off; the row around it handles the press: see `SettingsSwitchRow`. */
export const Switch = ({ on }: { on: boolean }) => (
  <span className={styles.switch} data-on={on || undefined} />
)

import styles from './states.module.css'

/** How far something has come, 0 to 1; empty at 0. */
export const ProgressLine = ({ value, thickness = 4 }: { value: number; thickness?: number }) => (
  <div className={styles.line} style={{ height: thickness }}>
    <div style={{ width: `${Math.max(0, Math.min(1, value)) * 100}%` }} />
  </div>
)

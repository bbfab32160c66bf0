import styles from './states.module.css'

/** Progress from 0 to 1, empty at 0. Without a value, it only shows that something is in progress. */
export const ProgressLine = ({ value, thickness = 4 }: { value?: number; thickness?: number }) => (
  <div className={value === undefined ? styles.endless : styles.line} style={{ height: thickness }}>
    <div style={value === undefined ? undefined : { width: `${Math.max(0, Math.min(1, value)) * 100}%` }} />
  </div>
)

import styles from './states.module.css'

/** Placeholder for text that is loading. */
export const LoadingLines = ({ lines = 3 }: { lines?: number }) => (
  <div className={styles.lines} aria-busy>
    {Array.from({ length: lines }, (_, i) => (
      <i key={i} style={{ width: `${[90, 78, 65][i % 3]}%` }} />
    ))}
  </div>
)

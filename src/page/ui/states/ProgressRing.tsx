import styles from './states.module.css'

interface ProgressRingProps {
  size?: number
  color?: string
  /** What is loading, for screen readers. */
  label?: string
}

/** Shows that something is in progress: in a busy button, or in place of content whose shape isn't known yet. */
export const ProgressRing = ({ size = 40, color, label }: ProgressRingProps) => (
  <svg
    className={styles.ring}
    width={size}
    height={size}
    viewBox="0 0 40 40"
    style={{ color }}
    strokeWidth={size < 30 ? 3.4 : 2.5}
    role="progressbar"
    aria-label={label}
  >
    <circle cx={20} cy={20} r={17.5} pathLength={4} />
    <circle cx={20} cy={20} r={17.5} pathLength={4} strokeDasharray="1 3" strokeLinecap="round" />
  </svg>
)

import { type FocusNode, TvFocusHighlight } from '../focus'
import styles from './TextButton.module.css'

interface TextButtonProps {
  label: string
  onSelect: () => void
  /**
   * `accent` for actions that belong to the text around them, `quiet` for rarely needed ones, `destructive` (red) for
   * those that can't be undone.
   */
  tone?: 'accent' | 'quiet' | 'destructive'
  disabled?: boolean
  node?: FocusNode
  autofocus?: boolean
}

/** A button that is only text. */
export const TextButton = ({ label, onSelect, tone = 'accent', ...target }: TextButtonProps) => (
  <TvFocusHighlight
    {...target}
    className={`${styles.button} ${styles[tone]}`}
    borderRadius={10}
    intensity="soft"
    label={label}
    onSelect={onSelect}
  >
    <div className={styles.label}>{label}</div>
  </TvFocusHighlight>
)

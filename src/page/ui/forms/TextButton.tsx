import { type FocusNode, TvFocusHighlight } from '../focus'
import styles from './TextButton.module.css'

interface TextButtonProps {
  label: string
  onSelect: () => void
  /** In the accent, for what belongs to the text around; quiet for a way that few should take; red if for good. */
  tone?: 'accent' | 'quiet' | 'destructive'
  disabled?: boolean
  node?: FocusNode
  autofocus?: boolean
}

/** An action that is only its words. */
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

import { type FocusNode, onKeys, useFocusTarget } from '../focus'
import styles from './PinField.module.css'

interface Props {
  label?: string
  node?: FocusNode
  hint: string
  value: string
  onChange: (pin: string) => void
  /** Enter. */
  onSubmit: () => void
  maxLength?: number
  autofocus?: boolean
}

/** A short secret number. On the TV a `PinPad` below it lets the arrows write. */
export const PinField = ({ hint, value, onChange, onSubmit, maxLength, ...focus }: Props) => (
  <input
    {...useFocusTarget({ ...focus, onKey: onKeys({ ok: onSubmit }) })}
    className={styles.field}
    type="password"
    inputMode="numeric"
    autoComplete="off"
    maxLength={maxLength}
    aria-label={hint}
    placeholder={hint}
    value={value}
    onChange={event => onChange(event.target.value)}
  />
)

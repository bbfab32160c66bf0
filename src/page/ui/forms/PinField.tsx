import { type FocusNode, onKeys, useFocusTarget } from '../focus'
import styles from './PinField.module.css'
import { firstDigit } from './PinPad'

interface Props {
  label?: string
  node?: FocusNode
  hint: string
  value: string
  onChange: (pin: string) => void
  /** Called on Enter or OK. On the TV, OK in an empty field moves the focus to the pad instead. */
  onSubmit: () => void
  maxLength?: number
  autofocus?: boolean
}

/** A short secret number. On the TV, a `PinPad` below it allows typing with the arrows. */
export const PinField = ({ hint, value, onChange, onSubmit, maxLength, ...focus }: Props) => (
  <input
    {...useFocusTarget({
      ...focus,
      onKey: onKeys({ ok: () => (value || !firstDigit.canFocus ? onSubmit() : firstDigit.focus()) }),
    })}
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

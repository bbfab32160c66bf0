import { transferCodeLength, typedTransferCode } from '../../../core/account/transferCodes'
import { type FocusNode, onKeys, useFocusTarget } from '../../ui/focus'
import styles from './codes.module.css'

interface Props {
  value: string
  onChange: (code: string) => void
  /** Enter, or the key of an on-screen keyboard that says so. */
  onSubmit: () => void
  hint: string
  node?: FocusNode
  disabled?: boolean
  autofocus?: boolean
}

/** Takes the code that another device shows. */
export const CodeField = ({ value, onChange, onSubmit, hint, node, disabled, autofocus }: Props) => (
  <input
    {...useFocusTarget({ node, label: 'transfer_code', autofocus, onKey: onKeys({ ok: onSubmit }) })}
    className={styles.field}
    value={value}
    onChange={event => onChange(typedTransferCode(event.target.value))}
    disabled={disabled}
    placeholder={hint}
    aria-label="Código"
    // With the dot or blank that people may type along.
    maxLength={transferCodeLength + 1}
    autoCapitalize="characters"
    autoComplete="off"
    spellCheck={false}
    enterKeyHint="done"
  />
)

import { transferCodeLength, typedTransferCode } from '../../../core/account/transferCodes'
import { type FocusNode, onKeys, useFocusTarget } from '../../ui/focus'
import styles from './codes.module.css'

interface Props {
  value: string
  onChange: (code: string) => void
  /** Called for Enter, or the "done" key of an on-screen keyboard. */
  onSubmit: () => void
  hint: string
  node?: FocusNode
  disabled?: boolean
  autofocus?: boolean
}

/** Input for the code shown on another device. */
export const CodeField = ({ value, onChange, onSubmit, hint, node, disabled, autofocus }: Props) => (
  <input
    {...useFocusTarget({ node, label: 'transfer_code', autofocus, onKey: onKeys({ ok: onSubmit }) })}
    className={styles.field}
    value={value}
    onChange={event => onChange(typedTransferCode(event.target.value))}
    disabled={disabled}
    placeholder={hint}
    aria-label="Código"
    // One character more, for a dot or space that people may type.
    maxLength={transferCodeLength + 1}
    autoCapitalize="characters"
    autoComplete="off"
    spellCheck={false}
    enterKeyHint="done"
  />
)

import { bilingual } from '../../window/language'
import { useDeviceLayout } from '../../window/layout'
import { FocusNode, FocusTarget, firstHandler, onKeys, onText } from '../focus'
import { Icon } from '../icons/Icon'
import styles from './PinField.module.css'

interface Props {
  onDigit: (digit: string) => void
  onDelete: () => void
  /** The button that accepts the number. Down moves from the last row to it. */
  accept?: FocusNode
}

const digits = [...'1234567890']
const digitsInFirstRow = 6

/** The node of digit 1, shared by all pads, because only one dialog is open at a time. */
export const firstDigit = new FocusNode('digit_1')

/** On-screen digits for remotes without digit keys. Renders nothing on phones and tablets, which have a keyboard. */
export const PinPad = ({ onDigit, onDelete, accept }: Props) => {
  if (!useDeviceLayout().tvLayout) return null
  const toAccept = onKeys({ down: accept && (() => accept.focus()) })
  // Accepts the digit keys of remotes that have them.
  const write = onText(text => /^\d$/.test(text) && onDigit(text))
  return (
    <div className={styles.pad}>
      {digits.map((digit, at) => (
        <FocusTarget
          key={digit}
          node={digit === '1' ? firstDigit : undefined}
          label={`digit_${digit}`}
          className={styles.key}
          onKey={at < digitsInFirstRow ? write : firstHandler(write, toAccept)}
          onSelect={() => onDigit(digit)}
        >
          {digit}
        </FocusTarget>
      ))}
      <FocusTarget
        label="digit_delete"
        className={styles.key}
        onSelect={onDelete}
        onKey={toAccept}
        aria-label={bilingual('Borrar', 'Delete')}
      >
        <Icon name="back" size={18} />
      </FocusTarget>
    </div>
  )
}

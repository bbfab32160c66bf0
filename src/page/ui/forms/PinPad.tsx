import { bilingual } from '../../window/language'
import { useDeviceLayout } from '../../window/layout'
import { FocusNode, FocusTarget, onText } from '../focus'
import { Icon } from '../icons/Icon'
import styles from './PinField.module.css'

interface Props {
  onDigit: (digit: string) => void
  onDelete: () => void
}

/** Of the pad that is there: one dialog asks at a time. */
export const firstDigit = new FocusNode('digit_1')

/** Digits for a remote that has none. Elsewhere there is a keyboard, so there it is nothing. */
export const PinPad = ({ onDigit, onDelete }: Props) => {
  if (!useDeviceLayout().tvLayout) return null
  return (
    <div className={styles.pad}>
      {[...'1234567890'].map(digit => (
        <FocusTarget
          key={digit}
          node={digit === '1' ? firstDigit : undefined}
          label={`digit_${digit}`}
          className={styles.key}
          // Some remotes have them, after all.
          onKey={onText(text => /^\d$/.test(text) && onDigit(text))}
          onSelect={() => onDigit(digit)}
        >
          {digit}
        </FocusTarget>
      ))}
      <FocusTarget
        label="digit_delete"
        className={styles.key}
        onSelect={onDelete}
        aria-label={bilingual('Borrar', 'Delete')}
      >
        <Icon name="back" size={18} />
      </FocusTarget>
    </div>
  )
}

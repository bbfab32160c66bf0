import type { ReactNode } from 'react'
import { FocusTarget, type FocusTargetOptions, useFocusTarget } from '../focus'
import { Icon } from '../icons/Icon'
import { textInputOf } from './openTextEntry'
import styles from './SearchField.module.css'

interface Props extends Pick<FocusTargetOptions, 'node' | 'onKey' | 'onFocusChange' | 'disabled'> {
  value: string
  onChange: (text: string) => void
  placeholder: string
  /** Name for screen readers, needed if the placeholder is only an example. */
  label?: string
  /** Omits the magnifier, if something beside the field already shows its purpose. */
  isPlain?: boolean
  /** Clears the field. The cross is shown while there is text, or something else to clear. */
  onClear?: () => void
  canClear?: boolean
  /** For a different height, text size or frame. */
  className?: string
  /** Shown after the text, such as a microphone. */
  children?: ReactNode
}

/** A text field for searching or filtering. */
export const SearchField = ({
  value,
  onChange,
  placeholder,
  label = placeholder,
  canClear = value !== '',
  ...field
}: Props) => (
  <div
    className={`${styles.field} ${field.className ?? ''}`}
    data-filled={value ? true : undefined}
    data-disabled={field.disabled || undefined}
  >
    {!field.isPlain && <Icon name="search" size={16} />}
    <input
      {...useFocusTarget({ ...field, label })}
      {...textInputOf('text')}
      value={value}
      onChange={event => onChange(event.target.value)}
      disabled={field.disabled}
      placeholder={placeholder}
      aria-label={label}
      enterKeyHint="search"
    />
    {canClear && field.onClear && (
      <FocusTarget
        label="search_clear"
        className={styles.clear}
        aria-label="Borrar búsqueda"
        onSelect={field.onClear}
      >
        <Icon name="close" size={16} />
      </FocusTarget>
    )}
    {field.children}
  </div>
)

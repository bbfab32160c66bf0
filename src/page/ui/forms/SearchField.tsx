import type { ReactNode } from 'react'
import { FocusTarget, type FocusTargetOptions, useFocusTarget } from '../focus'
import { Icon } from '../icons/Icon'
import { textInputOf } from './openTextEntry'
import styles from './SearchField.module.css'

interface Props extends Pick<FocusTargetOptions, 'node' | 'onKey' | 'onFocusChange' | 'disabled'> {
  value: string
  onChange: (text: string) => void
  placeholder: string
  /** Where the placeholder is only an example. */
  label?: string
  /** Without a magnifier where something beside it already tells what it is for. */
  isPlain?: boolean
  /** Empties it; its cross shows while there is text, or something else to clear. */
  onClear?: () => void
  canClear?: boolean
  /** Its height, text size and frame, where they differ. */
  className?: string
  /** What stands after the text, such as a microphone. */
  children?: ReactNode
}

/** A line to search or filter with. */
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

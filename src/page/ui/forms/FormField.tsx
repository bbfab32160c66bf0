import { observer } from 'mobx-react-lite'
import { useState } from 'react'
import { bilingual } from '../../window/language'
import { useDeviceLayout } from '../../window/layout'
import { type FocusNode, FocusTarget, onKeys, onText, TvFocusHighlight, useFocusTarget } from '../focus'
import { Icon } from '../icons/Icon'
import type { IconName } from '../icons/icons'
import styles from './FormField.module.css'
import { openTextEntry, type TextKind, textInputOf } from './openTextEntry'

interface FormFieldProps {
  label: string
  value: string
  onChange: (value: string) => void
  kind?: TextKind
  icon?: IconName
  /**
   * Example shown in an empty field, instead of the label. Setting it, even to "", moves the label above the text. The
   * tile on the TV always has the label above the text.
   */
  hint?: string
  /** Called on Enter, or the corresponding key of an on-screen keyboard. Not called by the tile on the TV. */
  onSubmit?: () => void
  submitKey?: 'next' | 'done'
  disabled?: boolean
  node?: FocusNode
  /** Maximum number of lines for a long text on the TV. */
  lines?: number
  /** Uses a real text field on the TV as well, for dialogs that were opened for typing. */
  typed?: boolean
  /** Makes the eye beside a password show what a tap will do, instead of the current state. */
  eyeShowsAction?: boolean
}

/**
 * A single-line text field in a form. On phones and tablets the user types into it directly. On the TV it is a tile
 * that OK opens for editing, so that the arrows stay free for the form.
 */
export const FormField = (field: FormFieldProps) =>
  useDeviceLayout().tvLayout && !field.typed ? <FieldTile {...field} /> : <TextLine {...field} />

const TextLine = observer(({ label, value, onChange, kind = 'text', ...field }: FormFieldProps) => {
  const [isShown, show] = useState(false)
  const target = useFocusTarget({
    node: field.node,
    label,
    onKey: onKeys({ ok: field.onSubmit }),
  })
  return (
    <label className={styles.line} data-disabled={field.disabled || undefined}>
      {field.icon && <Icon name={field.icon} size={19} />}
      <div className={styles.texts}>
        {field.hint !== undefined && <div className={styles.label}>{label}</div>}
        <input
          {...target}
          {...textInputOf(isShown ? 'text' : kind)}
          enterKeyHint={field.submitKey}
          aria-label={label}
          placeholder={field.hint ?? label}
          value={value}
          disabled={field.disabled}
          onChange={event => onChange(event.target.value)}
        />
      </div>
      {kind === 'password' && (
        <FocusTarget
          className={styles.eye}
          label={`${label}_show`}
          aria-label={isShown ? bilingual('Ocultar', 'Hide') : bilingual('Mostrar', 'Show')}
          onSelect={() => show(!isShown)}
          // Tab goes straight from field to field.
          skippedByTab
        >
          <Icon name={isShown !== Boolean(field.eyeShowsAction) ? 'watched' : 'hidden'} size={19} />
        </FocusTarget>
      )}
    </label>
  )
})

const FieldTile = ({ label, value, onChange, kind = 'text', lines = 1, ...field }: FormFieldProps) => {
  const secret = kind === 'password'
  const whileEmpty = field.hint ?? (secret ? '•'.repeat(8) : label)
  const write = async (typed?: string) => {
    const written = await openTextEntry({ title: label, value, kind, typed })
    if (written !== undefined) onChange(written)
  }
  return (
    <TvFocusHighlight
      className={styles.place}
      borderRadius={14}
      intensity="soft"
      node={field.node}
      label={label}
      onSelect={() => void write()}
      onKey={field.disabled ? undefined : onText(write)}
      disabled={field.disabled}
    >
      <div className={styles.tile} data-disabled={field.disabled || undefined}>
        {field.icon && <Icon name={field.icon} size={18} />}
        <div className={styles.texts}>
          <div className={styles.label}>{label}</div>
          <div className={styles.value} data-empty={!value || undefined} style={{ WebkitLineClamp: lines }}>
            {(secret ? '•'.repeat([...value].length) : value) || whileEmpty}
          </div>
        </div>
      </div>
    </TvFocusHighlight>
  )
}

import { useState } from 'react'
import { FocusNode, FocusTarget, onKeys, useFocusTarget } from '../../ui/focus'
import { textInputOf } from '../../ui/forms/openTextEntry'
import { Icon } from '../../ui/icons/Icon'
import styles from './GroupSearchField.module.css'

interface Props {
  node: FocusNode
  value: string
  onChange: (text: string) => void
  /** Up, or Escape when nothing is written. */
  onLeave: () => void
  onDown: () => void
  onRight: () => void
}

/** Filters the groups by name. The remote passes over it; OK leads into the text. */
export const GroupSearchField = ({ node, value, onChange, onLeave, onDown, onRight }: Props) => {
  const [edit] = useState(() => new FocusNode('tv_filter_text_edit'))
  const submit = () => {
    node.focus()
    onDown()
  }
  const leaveText = () => node.focus()
  const stay = () => {}
  const text = useFocusTarget({
    node: edit,
    onKey: onKeys({ ok: submit, down: submit, up: leaveText, escape: leaveText, left: stay, right: stay }),
  })
  const clear = () => onChange('')
  return (
    <FocusTarget
      node={node}
      className={styles.field}
      data-filled={value ? true : undefined}
      selectKeys={({ key }) => key === 'ok'}
      onSelect={() => edit.focus()}
      onKey={press =>
        node.hasFocus &&
        onKeys(
          { up: onLeave, down: onDown, right: onRight, left: stay, escape: value ? clear : onLeave },
          { repeats: true },
        )(press)
      }
    >
      <Icon name="search" size={16} />
      <input
        {...text}
        {...textInputOf('text')}
        enterKeyHint="search"
        placeholder="Filtrar grupos…"
        aria-label="Filtrar grupos"
        value={value}
        onChange={event => onChange(event.target.value)}
      />
      {value && (
        <span
          role="button"
          className={styles.clear}
          aria-label="Borrar"
          onClick={event => {
            event.stopPropagation()
            clear()
          }}
        >
          <Icon name="close" size={14} />
        </span>
      )}
    </FocusTarget>
  )
}

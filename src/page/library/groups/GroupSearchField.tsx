import { useRef, useState } from 'react'
import { flushSync } from 'react-dom'
import { FocusNode, FocusTarget, firstHandler, onKeys, onText } from '../../ui/focus'
import { SearchField } from '../../ui/forms/SearchField'
import { Icon } from '../../ui/icons/Icon'
import { showTvSearchInputDialog } from '../../ui/keyboard/TvSearchInputDialog'
import styles from './GroupSearchField.module.css'

interface Props {
  node: FocusNode
  value: string
  onChange: (text: string) => void
  /** Called for Up, or for Escape if the field is empty. */
  onLeave: () => void
  onDown: () => void
  onRight: () => void
}

/**
 * Filters the groups by name. Both OK and typing open a dialog with an on-screen keyboard; after a click, users type in
 * the field itself.
 */
export const GroupSearchField = ({ node, value, onChange, onLeave, onDown, onRight }: Props) => {
  const [edit] = useState(() => new FocusNode('tv_filter_text_edit'))
  // After a search, `write` calls the latest `onDown`, because the one from before the search would still move to the
  // previous groups.
  const goDown = useRef(onDown)
  goDown.current = onDown
  const submit = () => {
    node.focus()
    onDown()
  }
  const leaveText = () => node.focus()
  const stay = () => {}
  const clear = () => onChange('')
  const write = async (typed?: string) => {
    const written = await showTvSearchInputDialog(value, 'Filtrar grupos', { openWithKeyboard: true, typed })
    if (written === undefined) return
    flushSync(() => onChange(written))
    if (written) goDown.current()
  }
  const moves = {
    up: onLeave,
    down: onDown,
    right: onRight,
    left: stay,
    escape: value ? clear : onLeave,
  }
  const keys = firstHandler(onText(write), onKeys({ ok: () => write() }), onKeys(moves, { repeats: true }))
  return (
    <FocusTarget
      node={node}
      className={styles.field}
      data-filled={value ? true : undefined}
      onSelect={() => edit.focus()}
      onKey={press => node.hasFocus && keys(press)}
    >
      <SearchField
        node={edit}
        onKey={onKeys({
          ok: submit,
          down: submit,
          up: leaveText,
          escape: leaveText,
          left: stay,
          right: stay,
        })}
        className={styles.text}
        value={value}
        onChange={onChange}
        placeholder="Filtrar grupos…"
        label="Filtrar grupos"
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

import { type ClipboardEvent, type InputHTMLAttributes, useState } from 'react'
import { bilingual } from '../../window/language'
import { AppDialog } from '../dialogs'
import { FocusNode, onKeys, useFocusTarget } from '../focus'
import { type Close, openDialog } from '../routes'
import styles from './FormField.module.css'

export type TextKind = 'text' | 'email' | 'url' | 'password'

/** Attributes that make the browser show a suitable keyboard and leave the text exactly as typed. */
export const textInputOf = (kind: TextKind): InputHTMLAttributes<HTMLInputElement> => ({
  type: kind === 'password' ? 'password' : 'text',
  inputMode: kind === 'password' ? 'text' : kind,
  autoCapitalize: 'off',
  autoComplete: 'off',
  spellCheck: false,
  onPaste: kind === 'url' ? replaceByAddress : undefined,
})

/** Makes a pasted web address replace the whole text, unless the user has selected part of it, such as the server. */
function replaceByAddress({ currentTarget: field, clipboardData }: ClipboardEvent<HTMLInputElement>) {
  const isAddress = /^\s*https?:\/\//i.test(clipboardData.getData('text'))
  if (isAddress && field.selectionStart === field.selectionEnd) field.select()
}

interface TextEntry {
  title: string
  value: string
  kind?: TextKind
  /** Text typed before the field was open. It replaces the value. */
  typed?: string | undefined
}

/** Lets the user enter text on the TV. Returns undefined if they leave without confirming. */
export const openTextEntry = (entry: TextEntry): Promise<string | undefined> =>
  openDialog<string>(close => <TextEntryDialog {...entry} close={close} />, { label: entry.title })

const TextEntryDialog = ({
  title,
  value,
  kind = 'text',
  typed,
  close,
}: TextEntry & { close: Close<string> }) => {
  const [text, setText] = useState(typed ?? value)
  const [accept] = useState(() => new FocusNode('text_entry_accept'))
  const [field] = useState(() => new FocusNode('text_entry'))
  const target = useFocusTarget({
    node: field,
    autofocus: true,
    onKey: onKeys({ ok: () => close(text), down: () => accept.focus() }),
    // Selects the existing text, because most users with a real keyboard want to replace it; to edit it instead, they
    // press Left or Right first. If the on-screen keyboard opens, it deselects the text and uses the arrows itself.
    // Text that the user typed to open the field isn't selected.
    onFocusChange: isFocused => isFocused && text !== typed && (field.element as HTMLInputElement).select(),
  })
  return (
    <AppDialog
      title={title}
      content={
        <input
          {...target}
          {...textInputOf(kind)}
          className={styles.entry}
          aria-label={title}
          value={text}
          onChange={event => setText(event.target.value)}
        />
      }
      actions={[
        { label: bilingual('Cancelar', 'Cancel'), onSelect: () => close() },
        { label: bilingual('Aceptar', 'OK'), primary: true, node: accept, onSelect: () => close(text) },
      ]}
    />
  )
}

import { observer } from 'mobx-react-lite'
import { useLayoutEffect, useState } from 'react'
import { lastKey, serveTextFields } from '../focus/dispatch'
import styles from './ScreenKeyboard.module.css'
import { doneKey, ScreenKeyboardState } from './ScreenKeyboardState'
import { TvKeyboard } from './TvKeyboard'

/**
 * The TV's on-screen keyboard, at the bottom of the screen, for all text fields except PINs. The field keeps the focus;
 * this only draws the keys and highlights the selected one.
 */
export const ScreenKeyboard = observer(() => {
  const [keyboard] = useState(() => new ScreenKeyboardState())
  useLayoutEffect(() => follow(keyboard), [keyboard])
  const isOpen = keyboard.field !== undefined
  useLayoutEffect(() => {
    // Makes the content above leave room for the keyboard.
    document.documentElement.toggleAttribute('data-keyboard', isOpen)
    keyboard.field?.scrollIntoView({ block: 'nearest' })
  }, [isOpen, keyboard])
  if (!isOpen) return null
  return (
    <div className={styles.keyboard} onMouseDown={event => event.preventDefault()}>
      <TvKeyboard
        cursor={keyboard.cursor}
        focused
        submitKey={doneKey}
        onSelect={keyboard.press}
        className={styles.keys!}
      />
    </div>
  )
})

function follow(keyboard: ScreenKeyboardState) {
  const listening = new AbortController()
  const { signal } = listening
  const stopKeys = serveTextFields(keyboard.onKey)
  window.addEventListener('focusin', ({ target }) => keyboard.noteFocus(target as Element, lastKey()), {
    signal,
  })
  window.addEventListener('focusout', keyboard.close, { signal })
  window.addEventListener('pointerdown', keyboard.keepText, { signal })
  // Not in `onKey`, which isn't called for Ctrl+Arrow, although that moves the caret, too.
  window.addEventListener('keydown', ({ key }) => /^(Arrow|Home|End)/.test(key) && keyboard.keepText(), {
    signal,
  })
  // Captured, because the field's own handler checks what is selected.
  window.addEventListener('paste', keyboard.replaceText, { signal, capture: true })
  window.addEventListener('input', ({ target }) => keyboard.noteInput(target as Element), { signal })
  return () => {
    stopKeys()
    listening.abort()
  }
}

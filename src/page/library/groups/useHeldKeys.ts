import { useState } from 'react'
import { type FocusNode, type KeyHandler, type RemoteKey, SelectKeyLongPress } from '../../ui/focus'

type HeldKeys = { [key in RemoteKey]?: { short: () => void; long: () => void } }

/**
 * Keys of a group row that do one thing when released and another when held. Pass both handlers to the row's focus
 * target: if it loses the focus while a key is held (for example to a dialog), neither happens.
 */
export function useHeldKeys(node: FocusNode, keys: HeldKeys) {
  const [press] = useState(
    () => new SelectKeyLongPress(pressed => node.element?.toggleAttribute('data-pressed', pressed)),
  )
  const onKey: KeyHandler = ({ key, phase, event }) => {
    const actions = key && keys[key]
    if (!actions) return false
    if (phase === 'down') press.onSelectKeyDown(actions.long, event)
    else if (phase === 'up' && press.onSelectKeyUp(event)) actions.short()
    return true
  }
  return { onKey, onFocusChange: (focused: boolean) => focused || press.cancel() }
}

/** For `selectKeys`: leaves all keys to `useHeldKeys`. Touch and mouse still select. */
export const heldKeysOnly = () => false

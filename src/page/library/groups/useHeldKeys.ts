import { useState } from 'react'
import { type FocusNode, type KeyHandler, type RemoteKey, SelectKeyLongPress } from '../../ui/focus'

type HeldKeys = { [key in RemoteKey]?: { short: () => void; long: () => void } }

/**
 * Handles keys of a group row that do one thing on a short press and another when held. Pass both returned handlers to
 * the row's focus target: `onFocusChange` cancels a press if the row loses the focus, for example to a dialog.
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

import { useState } from 'react'
import { type FocusNode, type KeyHandler, type RemoteKey, SelectKeyLongPress } from '../../ui/focus'

type HeldKeys = { [key in RemoteKey]?: { short: () => void; long: () => void } }

/**
 * Keys of a group row that do one thing on release and another when held. Spread the answer on its focus target: a row
 * that loses the focus while a key is held (a dialog opens, say) does neither.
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

/** Leaves the choice of keys to `useHeldKeys`; finger and mouse still select. */
export const heldKeysOnly = () => false

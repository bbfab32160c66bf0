import type { KeyHandler, KeyPress, RemoteKey } from '../focus'

export interface TileActions {
  /** The remote's Menu key. */
  onMenu?: () => void
  /** If absent, the grid handles the arrows and moves the focus. */
  onLeft?: () => void
  onRight?: () => void
}

/**
 * Handles the keys for which the surrounding screen has an action. With `repeats`, as for channels, a held key runs its
 * action again and again. Without it, as for films and series, the action runs once per press, and the key's repeats do
 * nothing.
 */
export function tileKeys(actions: TileActions, { repeats }: { repeats: boolean }): KeyHandler {
  const byKey: { [key in RemoteKey]?: (() => void) | undefined } = {
    menu: actions.onMenu,
    left: actions.onLeft,
    right: actions.onRight,
  }
  return ({ key, phase }) => {
    const action = key && byKey[key]
    if (!action || phase === 'up') return false
    if (phase === 'down' || repeats) action()
    return true
  }
}

/** Only OK selects a tile. Space is for forms. */
export const isTileSelectKey = ({ key }: KeyPress): boolean => key === 'ok'

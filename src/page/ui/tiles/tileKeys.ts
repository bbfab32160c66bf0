import type { KeyHandler, KeyPress, RemoteKey } from '../focus'

export interface TileActions {
  /** The remote's Menu key. */
  onMenu?: () => void
  /** Without them the arrows go on to the grid, which moves the focus. */
  onLeft?: () => void
  onRight?: () => void
}

/**
 * The keys that the screen around a tile decides about. Holding an arrow runs along the channels, while a film or series is
 * left once per press: its repeats are used up without a move.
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

/** Space belongs to forms; on a tile it does nothing. */
export const isTileSelectKey = ({ key }: KeyPress): boolean => key === 'ok'

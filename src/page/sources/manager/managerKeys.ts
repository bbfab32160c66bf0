import { type KeyHandler, onKeys } from '../../ui/focus'
import type { ManagerNodes } from './ManagerNodes'
import { type FormPlace, type ListPlace, nextFormPlace, nextListPlace } from './managerMoves'
import type { PlaylistManager } from './PlaylistManager'

/** Handles keys that nothing on the screen has used: arrows on the TV, and Back to close the form or fold the lists. */
export function managerKeys(manager: PlaylistManager, nodes: ManagerNodes, tvLayout: boolean): KeyHandler {
  const { entries, formShown, listExpanded } = manager
  const back = onKeys({ back: backAction() })
  return press => {
    const { key, phase } = press
    const isArrow = key === 'up' || key === 'down' || key === 'left' || key === 'right'
    if (!isArrow || !tvLayout || phase === 'up') return back(press)
    const from = nodes.focusedPlace(entries.length)
    if (from === undefined) return false
    const next = formShown
      ? nextFormPlace(from as FormPlace, key, {
          isM3u: manager.form.fields.isM3u,
          hasBackButton: entries.length > 0,
          asksForAcceptance: !manager.form.legalAccepted,
        })
      : nextListPlace(from as ListPlace, key, {
          entryCount: entries.length,
          expanded: listExpanded,
          canReceive: manager.canReceive,
        })
    if (next === undefined) return false
    nodes.nodeOf(next).focus()
    return true
  }

  function backAction() {
    // A phone without lists has only the form.
    if (formShown) return tvLayout || entries.length > 0 ? manager.closeProviderForm : undefined
    if (!tvLayout || !listExpanded) return undefined
    return () => {
      manager.setListExpanded(false)
      nodes.places.toggle.focus()
    }
  }
}

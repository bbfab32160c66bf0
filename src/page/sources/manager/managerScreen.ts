import type { FocusEvent } from 'react'
import { showConfirmDialog } from '../../ui/dialogs'
import { focusAfterFrame } from '../../ui/focus'
import { scrollsToFocus } from '../../ui/focus/dispatch'
import { isTextField } from '../../ui/focus/keys'
import { isPointerDown } from '../../ui/focus/pointer'
import { curves, keepVisible, scrollIntoPlace } from '../../ui/motion'
import { replaceSnackBar } from '../../ui/routes'
import { windowLayout } from '../../window/layout'
import { confirmNotice } from './legalNotice'
import type { ManagerNodes } from './ManagerNodes'
import type { ManagerScreen } from './PlaylistManager'

/** Questions, messages and focus of the playlist manager. */
export function managerScreen({ places, entries }: ManagerNodes, close: () => void): ManagerScreen {
  return {
    get tvLayout() {
      return windowLayout.layout.tvLayout
    },
    tell: replaceSnackBar,
    confirmDelete: async name =>
      (await showConfirmDialog({
        title: 'Eliminar lista',
        message: `¿Eliminar "${name}"?\nEsta acción no se puede deshacer.`,
        confirm: 'Eliminar',
        cancel: 'Cancelar',
        destructive: true,
      })) === true,
    acceptNotice: confirmNotice,
    confirmExploring: async () =>
      (await showConfirmDialog({
        title: 'Explorar sin lista',
        message:
          'Puedes usar la búsqueda IA, explorar tendencias de cine y series, y gestionar tu cuenta.\n\nCuando quieras ver canales en directo, películas o series de tu proveedor, añade tu lista desde Ajustes.',
        confirm: 'Entrar',
        cancel: 'Volver',
      })) === true,
    focus(place) {
      if (!windowLayout.layout.tvLayout) return
      if (typeof place === 'number') focusAfterFrame(entries.nodeAt(place))
      else if (place === 'form') places.name.focus()
      else places[place === 'receive' ? 'receive' : 'manual'].focus()
    },
    leaveFields() {
      if (document.activeElement instanceof HTMLInputElement) document.activeElement.blur()
    },
    close,
  }
}

/**
 * Scrolls the focused field to the upper part of the screen, clear of an on-screen keyboard. After a tap on anything
 * else, the form stays where it is, unless the new focus is out of sight.
 */
export function keepFieldInSight({ target }: FocusEvent) {
  if (isPointerDown()) return
  const motion = { ms: 220, curve: curves.easeOutCubic }
  const needsRoom = isTextField(target) || scrollsToFocus()
  // Runs after the default scrolling of a focused target, to override it.
  requestAnimationFrame(() =>
    needsRoom ? scrollIntoPlace(target, 0.22, motion) : keepVisible(target, motion),
  )
}

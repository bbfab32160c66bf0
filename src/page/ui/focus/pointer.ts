import { doublePressMs, isTextField, nativeControls } from './keys'
import { isScope } from './scopes'

let pointerDown = false
/** True while a finger or a mouse button is down. */
export const isPointerDown = (): boolean => pointerDown

let lastScroll: Event | undefined
const scrollingMs = 150

/** True if a finger has only touched down to stop a list that was still scrolling. */
export const stopsScrolling = ({ target, timeStamp }: Pick<Event, 'target' | 'timeStamp'>): boolean =>
  lastScroll !== undefined &&
  timeStamp - lastScroll.timeStamp < scrollingMs &&
  (lastScroll.target as Node).contains(target as Node)

let lastClick = { layer: null as Element | null, control: null as Element | null, at: 0 }

const layerAt = ({ target }: MouseEvent) => (target as Element).closest('[data-layer]')
const controlAt = ({ target }: MouseEvent) => (target as Element).closest('[data-focus]')

/**
 * True for the second click of a double click if the first one has opened or closed a page, dialog or panel
 * (`data-layer`), because it hits whatever is there now. Elements with `data-double-click` accept it if the first one
 * has opened them: a double click on a channel's preview opens the player in full screen. A third click counts, so that
 * several quick clicks on “Volver” lead back several pages.
 *
 * Also true if the first click has removed what it hit, such as a row of a list: the next row is there now.
 */
function isStray(event: MouseEvent): boolean {
  const { layer: first, control, at } = lastClick
  if (event.detail !== 2 || event.timeStamp - at >= doublePressMs) return false
  if (layerAt(event) === first) return control?.isConnected === false
  const hasOpened = first?.isConnected && !first.matches('[data-closing]')
  return !hasOpened || !(event.target as Element).closest('[data-double-click]')
}

function onClick(event: MouseEvent) {
  if (isStray(event)) {
    event.preventDefault()
    event.stopPropagation()
  } else lastClick = { layer: layerAt(event), control: controlAt(event), at: event.timeStamp }
}

/**
 * Keeps the focus when the user clicks outside all targets, because on a TV something always has it. Only a text field
 * loses it, unless the first half of the same double click has opened its dialog.
 */
function onMouseDown(event: MouseEvent) {
  if (isStray(event)) return event.preventDefault()
  if (!(event.target instanceof Element) || isTextField(document.activeElement)) return
  const hit = event.target.closest(`[data-focus], ${nativeControls}`)
  if (!hit || isScope(hit)) event.preventDefault()
}

/** Stops the browser from opening a dropped file or link. Text may still be dropped into text fields. */
function onDrag(event: DragEvent) {
  if (isTextField(event.target as Element) && !event.dataTransfer?.types.includes('Files')) return
  event.preventDefault()
  if (event.dataTransfer) event.dataTransfer.dropEffect = 'none'
}

/** Presses a key for the mouse, on the given element or else on the focused one. */
type Press = (key: 'back' | 'menu', at?: HTMLElement) => void

/** Treats the mouse's back button as the Back key, and a right-click as the Menu key on the element under the pointer. */
export function followPointer(press: Press, signal: AbortSignal) {
  const onMouseUp = (event: MouseEvent) => {
    if (event.button !== 3) return
    event.preventDefault()
    press('back')
  }
  const onContextMenu = (event: MouseEvent) => {
    const target = event.target instanceof Element ? event.target.closest<HTMLElement>('[data-focus]') : null
    if (event.defaultPrevented || isTextField(event.target as Element)) return
    event.preventDefault()
    if (!target || event.button !== 2 || !(event instanceof PointerEvent) || event.pointerType !== 'mouse')
      return
    target.focus({ preventScroll: true })
    press('menu', target)
  }
  window.addEventListener('mousedown', onMouseDown, { signal })
  window.addEventListener('mouseup', onMouseUp, { signal })
  window.addEventListener('contextmenu', onContextMenu, { signal })
  window.addEventListener('dragover', onDrag, { signal })
  window.addEventListener('drop', onDrag, { signal })
  // These must run before the handlers of any element.
  const first = { signal, capture: true }
  window.addEventListener('click', onClick, first)
  window.addEventListener('dblclick', onClick, first)
  window.addEventListener('scroll', event => (lastScroll = event), first)
  window.addEventListener('pointerdown', () => (pointerDown = true), first)
  window.addEventListener('pointerup', () => (pointerDown = false), first)
  window.addEventListener('pointercancel', () => (pointerDown = false), first)
}

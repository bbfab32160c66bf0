import { ignoreRelease } from '../focus/ignoreRelease'
import { glideTo, pauseSnapping } from '../motion'
import { cardsOf, scrollerAround } from './rows'

const startsAtPx = 8
const speedOverMs = 100
const throwMs = 250

/** Lets the mouse drag and throw a row as a finger does. */
export function dragRow({ pointerType, pointerId, button, target, clientX: startX }: PointerEvent) {
  if (pointerType !== 'mouse' || button !== 0 || !(target instanceof Element)) return
  const row = target.closest('input, textarea') ? undefined : scrollerAround(target, 'x')
  if (!row) return
  const startLeft = row.scrollLeft
  let snaps = false
  let isDragged = false
  let recent: { x: number; at: number }[] = []
  const listening = new AbortController()
  const { signal } = listening

  const begin = () => {
    isDragged = true
    snaps = pauseSnapping(row)
    // The mouse may leave the row and the window while dragging.
    row.setPointerCapture(pointerId)
    // Tells the pressed element that it is no longer held, as a browser does when a finger starts scrolling.
    target.dispatchEvent(new PointerEvent('pointercancel', { bubbles: true, pointerId, pointerType }))
  }
  const onMove = ({ clientX: x, timeStamp: at, buttons }: PointerEvent) => {
    // The button was released elsewhere.
    if (!buttons) {
      listening.abort()
      if (isDragged) row.style.removeProperty('scroll-snap-type')
      return
    }
    if (!isDragged && Math.abs(x - startX) < startsAtPx) return
    if (!isDragged) begin()
    recent = [...recent.filter(point => at - point.at <= speedOverMs), { x, at }]
    row.scrollTo({ left: startLeft + startX - x, behavior: 'instant' })
  }
  const onUp = ({ clientX: x, timeStamp: at }: PointerEvent) => {
    listening.abort()
    if (!isDragged) return
    ignoreRelease()
    const from = recent.find(point => at - point.at <= speedOverMs)
    const speed = from ? (x - from.x) / Math.max(16, at - from.at) : 0
    const thrown = speed * (snaps ? row.clientWidth : throwMs)
    glideTo(row, snaps ? nearestCard(row, thrown) : row.scrollLeft - thrown, throwMs)
  }
  window.addEventListener('pointermove', onMove, { signal })
  window.addEventListener('pointerup', onUp, { signal, capture: true })
}

/**
 * The scroll position that centres the card nearest to where the throw would end. A throw counts for at most half the
 * row's width, so if each card fills the row, it moves the row by one card at most.
 */
function nearestCard(row: HTMLElement, thrown: number): number {
  const view = row.getBoundingClientRect()
  const half = view.width / 2
  const left = row.scrollLeft - Math.max(-half, Math.min(thrown, half))
  const places = cardsOf(row).map(
    card => row.scrollLeft + (card.left + card.right - view.left - view.right) / 2,
  )
  return places.reduce((best, place) => (Math.abs(place - left) < Math.abs(best - left) ? place : best), 1e9)
}

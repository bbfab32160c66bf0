import type { PointerEvent } from 'react'

interface Handlers {
  /** Called with the event of the finger touching down. */
  onTap: (pressed: PointerEvent) => void
  /** Called with the distance since the last call; negative upwards. */
  onVerticalDrag?: (downPx: number) => void
  /** Called with the speed at the end of a sideways movement, in pixels per second; negative to the left. */
  onSwipe?: (speed: number) => void
}

/** Shorter movements count as taps. */
const slopPx = 10
const speedOverMs = 100

/** Recognises taps, vertical drags and sideways swipes of one finger or the mouse on a part of the picture. */
export class ZoneGesture {
  /** The event that began the gesture, until its click. */
  private pressed?: PointerEvent
  private isHeld = false
  private direction?: 'vertical' | 'horizontal'
  private lastY = 0
  private recent: { x: number; at: number }[] = []
  handlers!: Handlers

  onPointerDown = (event: PointerEvent) => {
    if (event.button !== 0) return
    // A second finger ends the gesture, because two fingers zoom.
    if (!event.isPrimary) return this.onPointerCancel()
    this.pressed = event
    this.isHeld = true
    this.direction = undefined
    this.recent = [{ x: event.clientX, at: event.timeStamp }]
  }

  onPointerMove = (event: PointerEvent<HTMLElement>) => {
    const { pressed, handlers } = this
    if (!pressed || !this.isHeld) return
    const { clientX: x, clientY: y, timeStamp: at, pointerId, currentTarget } = event
    if (!this.direction) {
      const [aside, along] = [Math.abs(x - pressed.clientX), Math.abs(y - pressed.clientY)]
      if (Math.max(aside, along) < slopPx) return
      this.direction = along > aside ? 'vertical' : 'horizontal'
      this.lastY = pressed.clientY
      // Keeps receiving moves if the finger leaves the zone.
      currentTarget.setPointerCapture(pointerId)
    }
    this.recent = [...this.recent.filter(point => at - point.at <= speedOverMs), { x, at }]
    if (this.direction === 'vertical') handlers.onVerticalDrag?.(y - this.lastY)
    this.lastY = y
  }

  onPointerUp = ({ clientX: x, timeStamp: at }: PointerEvent) => {
    const from = this.recent.find(point => at - point.at <= speedOverMs)
    if (this.isHeld && this.direction === 'horizontal' && from) {
      this.handlers.onSwipe?.(((x - from.x) / Math.max(1, at - from.at)) * 1000)
    }
    this.isHeld = false
  }

  onPointerCancel = () => {
    this.isHeld = false
  }

  /**
   * Called after the finger has lifted. The click counts as a tap unless the finger has moved, or touched down on
   * something over the picture that has disappeared since.
   */
  onClick = () => {
    const { pressed } = this
    this.pressed = undefined
    if (pressed && !this.direction) this.handlers.onTap(pressed)
  }
}

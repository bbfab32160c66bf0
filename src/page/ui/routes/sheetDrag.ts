import type { TouchEvent } from 'react'

/** A released sheet closes beyond this share of its height, or above this speed unless it has barely moved. */
const enoughShare = 0.3
const enoughSpeedPxPerMs = 0.5

/** Touch handlers for the panel of a sheet. They let a finger pull the sheet down to close it. */
export function sheetDrag(close: () => void) {
  let start: { y: number; at: number } | undefined
  let pulled = 0

  const end = ({ currentTarget: panel, timeStamp }: TouchEvent<HTMLElement>) => {
    if (!start) return
    const speed = pulled / Math.max(1, timeStamp - start.at)
    const closes = pulled > panel.offsetHeight * enoughShare || (pulled > 40 && speed > enoughSpeedPxPerMs)
    start = undefined
    pulled = 0
    if (closes) return close()
    panel.style.transition = 'translate 160ms var(--ease-out)'
    panel.style.translate = '0 0'
  }

  return {
    onTouchStart({ touches, target, currentTarget: panel, timeStamp }: TouchEvent<HTMLElement>) {
      // Content that is scrolled down has to scroll back to the top first.
      for (let element = target as Element | null; element; element = element.parentElement) {
        if (element.scrollTop > 0) return
        if (element === panel) break
      }
      start = { y: touches[0]!.clientY, at: timeStamp }
      panel.style.transition = ''
    },
    onTouchMove({ touches, currentTarget: panel }: TouchEvent<HTMLElement>) {
      if (!start) return
      pulled = Math.max(0, touches[0]!.clientY - start.y)
      panel.style.translate = `0 ${pulled}px`
    },
    onTouchEnd: end,
    onTouchCancel: end,
  }
}

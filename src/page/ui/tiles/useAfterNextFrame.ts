import { useEffect, useRef } from 'react'

/** Runs an action after the next frame, so that the focus shows first. Drops it if the component is removed. */
export function useAfterNextFrame(): (action: () => void) => void {
  const frame = useRef(0)
  useEffect(() => () => cancelAnimationFrame(frame.current), [])
  return action => {
    cancelAnimationFrame(frame.current)
    frame.current = requestAnimationFrame(() => {
      frame.current = requestAnimationFrame(action)
    })
  }
}

import { useEffect, useRef } from 'react'

/** Runs an action once the next frame is drawn, so that the focus shows first; not at all when the caller has gone. */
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

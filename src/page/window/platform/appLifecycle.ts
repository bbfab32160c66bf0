import { useEffect, useRef } from 'react'

/** In front and in use, or not. */
export type AppLifecycleState = 'resumed' | 'inactive'

const currentState = (): AppLifecycleState =>
  document.visibilityState === 'visible' && document.hasFocus() ? 'resumed' : 'inactive'

/** Tells each time the user leaves the player's window or comes back to it. */
export function followAppLifecycle(onChange: (state: AppLifecycleState) => void): () => void {
  let state = currentState()
  const look = () => {
    const now = currentState()
    if (now === state) return
    state = now
    onChange(now)
  }
  document.addEventListener('visibilitychange', look)
  window.addEventListener('focus', look)
  window.addEventListener('blur', look)
  return () => {
    document.removeEventListener('visibilitychange', look)
    window.removeEventListener('focus', look)
    window.removeEventListener('blur', look)
  }
}

/** For what a screen does when the user comes back, maybe with something copied elsewhere. */
export function useAppResumed(action: () => void) {
  const latest = useRef(action)
  latest.current = action
  useEffect(() => followAppLifecycle(state => void (state === 'resumed' && latest.current())), [])
}

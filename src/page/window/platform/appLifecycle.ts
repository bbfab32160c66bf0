import { useEffect, useRef } from 'react'

/** Whether the window is visible and has the focus. */
export type AppLifecycleState = 'resumed' | 'inactive'

const currentState = (): AppLifecycleState =>
  document.visibilityState === 'visible' && document.hasFocus() ? 'resumed' : 'inactive'

/** Calls `onChange` each time the user leaves the player's window or returns to it. */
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

/** Runs an action when the user returns to the window, perhaps with something copied elsewhere. */
export function useAppResumed(action: () => void) {
  const latest = useRef(action)
  latest.current = action
  useEffect(() => followAppLifecycle(state => void (state === 'resumed' && latest.current())), [])
}

import { useEffect } from 'react'

/**
 * While mounted, prevents the screen from turning off, except with `mayTurnOff`, and holds phones and tablets in
 * landscape, if the browser can do that. With `turnsBack`, the device returns to portrait afterwards.
 */
export function useWideAwakeScreen({ turnsBack, mayTurnOff }: { turnsBack: boolean; mayTurnOff: boolean }) {
  useEffect(() => {
    if (mayTurnOff) return
    let lock: WakeLockSentinel | undefined
    let isOver = false
    // Called again when the page is visible, because the browser releases the lock while it is hidden.
    const keepAwake = async () => {
      if (document.visibilityState !== 'visible') return
      const granted = await navigator.wakeLock?.request('screen').catch(() => undefined)
      if (isOver) void granted?.release()
      else lock = granted
    }
    void keepAwake()
    document.addEventListener('visibilitychange', keepAwake)
    return () => {
      isOver = true
      document.removeEventListener('visibilitychange', keepAwake)
      void lock?.release()
    }
  }, [mayTurnOff])
  // biome-ignore lint/correctness/useExhaustiveDependencies: keeps the value from when the screen opened
  useEffect(() => {
    void turnTo('landscape')
    return () => {
      void (turnsBack ? turnTo('portrait') : Promise.resolve()).then(() => screen.orientation.unlock())
    }
  }, [])
}

type Turnable = ScreenOrientation & { lock?(side: 'landscape' | 'portrait'): Promise<void> }

/** Rotates the screen. Only hand-held devices can do that; others refuse. */
async function turnTo(side: 'landscape' | 'portrait') {
  await (screen.orientation as Turnable).lock?.(side).catch(() => {})
}

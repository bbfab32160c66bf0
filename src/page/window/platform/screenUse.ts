import { useEffect } from 'react'

/** While mounted, keeps the screen on and a phone in landscape, if the browser can do that. */
export function useWideAwakeScreen({ turnsBack }: { turnsBack: boolean }) {
  // biome-ignore lint/correctness/useExhaustiveDependencies: keeps the value from when the screen opened
  useEffect(() => {
    let lock: WakeLockSentinel | undefined
    let isOver = false
    // The browser releases the lock whenever the page is hidden.
    const keepAwake = async () => {
      if (document.visibilityState !== 'visible') return
      const granted = await navigator.wakeLock?.request('screen').catch(() => undefined)
      if (isOver) void granted?.release()
      else lock = granted
    }
    void keepAwake()
    document.addEventListener('visibilitychange', keepAwake)
    void turnTo('landscape')
    return () => {
      isOver = true
      document.removeEventListener('visibilitychange', keepAwake)
      void lock?.release()
      void (turnsBack ? turnTo('portrait') : Promise.resolve()).then(() => screen.orientation.unlock())
    }
  }, [])
}

type Turnable = ScreenOrientation & { lock?(side: 'landscape' | 'portrait'): Promise<void> }

/** Only hand-held devices can turn; others refuse. */
async function turnTo(side: 'landscape' | 'portrait') {
  await (screen.orientation as Turnable).lock?.(side).catch(() => {})
}

import { useEffect } from 'react'

/** Keeps the screen on and a phone turned to the side, where the browser can do that, for as long as it is drawn. */
export function useWideAwakeScreen({ turnsBack }: { turnsBack: boolean }) {
  // biome-ignore lint/correctness/useExhaustiveDependencies: as it was when the screen opened
  useEffect(() => {
    let lock: WakeLockSentinel | undefined
    let isOver = false
    // The browser takes the lock away whenever the page is hidden.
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

/** Only hand-held devices turn; others refuse. */
async function turnTo(side: 'landscape' | 'portrait') {
  await (screen.orientation as Turnable).lock?.(side).catch(() => {})
}

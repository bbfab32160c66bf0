import { useEffect } from 'react'
import { useLeaving } from '../../ui/routes'
import type { PlayerRun } from './PlayerRun'

/**
 * Runs a player while its screen is open, and tells it when the window is hidden or shown. When the screen closes,
 * calls `onGone` with a promise that resolves when the progress is saved.
 */
export function usePlayerRun(run: PlayerRun, onGone: (saved: Promise<void>) => void) {
  // biome-ignore lint/correctness/useExhaustiveDependencies: once for each screen
  useEffect(() => {
    const look = () => {
      if (document.visibilityState === 'hidden') run.onHidden()
      else run.background.onShown()
    }
    // When a page is reloaded or left, Firefox closes its connections before it reports the page as hidden.
    const save = () => void run.saveProgress(true)
    document.addEventListener('visibilitychange', look)
    window.addEventListener('beforeunload', save)
    void run.start()
    look()
    return () => {
      document.removeEventListener('visibilitychange', look)
      window.removeEventListener('beforeunload', save)
      onGone(run.close())
    }
  }, [run])
  useLeaving(() => run.leave())
}

import { useEffect } from 'react'
import type { BackgroundRules } from './BackgroundRules'

interface VisiblePlayer {
  onHidden(): void
  background: BackgroundRules
}

/** Tells a player when its window can't be seen any more, and when it can again. */
export function useVisibility(player: VisiblePlayer) {
  useEffect(() => {
    const look = () => {
      if (document.visibilityState === 'hidden') player.onHidden()
      else void player.background.onShown()
    }
    document.addEventListener('visibilitychange', look)
    return () => document.removeEventListener('visibilitychange', look)
  }, [player])
}

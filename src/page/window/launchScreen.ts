import { useEffect } from 'react'

const launchScreen = () => document.getElementById('launch')

/** Nothing of the player can be seen yet. */
export const isLaunching = (): boolean => launchScreen() !== null

/**
 * Lets a screen through once it has something to show, or after so long at the latest. Until the first one the window
 * shows the logo that stands in its HTML.
 */
export function useLaunchScreenEnd(hasContent = true, atLatestMs?: number) {
  useEffect(() => {
    const end = () => launchScreen()?.remove()
    if (hasContent) return end()
    if (atLatestMs === undefined) return
    const timer = setTimeout(end, atLatestMs)
    return () => clearTimeout(timer)
  }, [hasContent, atLatestMs])
}

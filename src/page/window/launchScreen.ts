import { useEffect } from 'react'

const launchScreen = () => document.getElementById('launch')

/** True until any part of the player is visible. */
export const isLaunching = (): boolean => launchScreen() !== null

/**
 * Removes the launch screen when a screen has something to show, or after `atLatestMs`. Until then, the window shows
 * the logo from its HTML.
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

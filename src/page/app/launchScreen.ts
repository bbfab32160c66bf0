import { useEffect } from 'react'

const launchScreen = () => document.getElementById('launch')

/** Lets a screen through once it has drawn. Until the first one the window shows the logo that stands in its HTML. */
export function useLaunchScreenEnd(hasContent = true) {
  useEffect(() => {
    if (hasContent) launchScreen()?.remove()
  }, [hasContent])
}

/** Nothing of the player can be seen yet. */
export const isLaunching = (): boolean => launchScreen() !== null

import { useEffect } from 'react'

/** Lets a screen through once it has drawn. Until the first one the window shows the logo that stands in its HTML. */
export function useLaunchScreenEnd(hasContent = true) {
  useEffect(() => {
    if (hasContent) document.getElementById('launch')?.remove()
  }, [hasContent])
}

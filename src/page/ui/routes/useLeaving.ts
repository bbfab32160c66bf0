import { when } from 'mobx'
import { createContext, useContext, useEffect } from 'react'
import type { Route } from './routes'

export const RouteContext = createContext<Route | undefined>(undefined)

/**
 * Calls `onLeaving` as soon as the surrounding page, dialog or sheet starts to close, while it still fades out. Doesn't
 * call it when another page covers this one, and never on the first page.
 */
export function useLeaving(onLeaving: () => void) {
  const route = useContext(RouteContext)
  // biome-ignore lint/correctness/useExhaustiveDependencies: once for each page
  useEffect(() => route && when(() => route.closing, onLeaving), [route])
}

import { type ComponentType, type ReactNode, useEffect, useState } from 'react'

interface Loaded<Props extends object> {
  Component?: ComponentType<Props>
  error?: unknown
}

/**
 * A component whose code is loaded when it is first rendered. Replaces React's own `lazy`, which shows its fallback for
 * at least 0.3 s, however soon the code arrives.
 */
export function loadedLater<Props extends object>(
  load: () => Promise<ComponentType<Props>>,
  standIn: ReactNode = null,
): ComponentType<Props> & { preload(): void } {
  let known: ComponentType<Props> | undefined
  const loading = async () => {
    known ??= await load()
    return known
  }
  // biome-ignore lint/correctness/noComponentHookFactories: called once for each component, as React's own `lazy` is.
  const LoadedLater = (props: Props) => {
    const [{ Component, error }, setLoaded] = useState<Loaded<Props>>(() =>
      known ? { Component: known } : {},
    )
    useEffect(() => {
      if (known) return
      loading().then(
        component => setLoaded({ Component: component }),
        error => setLoaded({ error }),
      )
    }, [])
    if (error) throw error
    return Component ? <Component {...props} /> : standIn
  }
  // `preload` ignores a failure, because rendering the component tries again.
  return Object.assign(LoadedLater, { preload: () => void loading().catch(() => {}) })
}

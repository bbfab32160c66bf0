import { useEffect, useRef, useState } from 'react'

/** Keeps returning a removed value for `ms`, while it is animated out. */
export function useLingering<T>(
  value: T | undefined,
  ms: number,
): { shown: T | undefined; leaving: boolean } {
  const last = useRef(value)
  const isThere = value !== undefined
  if (isThere) last.current = value
  const [gone, setGone] = useState(!isThere)
  useEffect(() => {
    if (isThere) return setGone(false)
    const timer = setTimeout(() => setGone(true), ms)
    return () => clearTimeout(timer)
  }, [isThere, ms])
  return { shown: isThere || !gone ? last.current : undefined, leaving: !isThere && !gone }
}

import { useLayoutEffect, useState } from 'react'

/** The inner width of an element, updated as it changes; 0 until first measured, and kept while it is hidden. */
export const useWidth = (elementOf: () => HTMLElement | null): number => useSize(elementOf, 'clientWidth')

/** Same as `useWidth`, for the height. */
export const useHeight = (elementOf: () => HTMLElement | null): number => useSize(elementOf, 'clientHeight')

function useSize(elementOf: () => HTMLElement | null, side: 'clientWidth' | 'clientHeight'): number {
  const [size, setSize] = useState(0)
  // biome-ignore lint/correctness/useExhaustiveDependencies: the element stays the same for the component's life
  useLayoutEffect(() => {
    const element = elementOf()!
    const measure = () => element[side] > 0 && setSize(element[side])
    measure()
    const observer = new ResizeObserver(measure)
    observer.observe(element)
    return () => observer.disconnect()
  }, [])
  return size
}

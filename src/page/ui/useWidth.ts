import { useLayoutEffect, useState } from 'react'

/** Inner width of an element, kept up to date: 0 until first measured, the last width while it is hidden. */
export const useWidth = (elementOf: () => HTMLElement | null): number => useSize(elementOf, 'clientWidth')

/** Inner height of an element, kept up to date: 0 until first measured, the last height while it is hidden. */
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

import { useLayoutEffect, useState } from 'react'

/** The inner width of an element, followed while it changes; 0 before the first look and kept while it is hidden. */
export function useWidth(elementOf: () => HTMLElement | null): number {
  const [width, setWidth] = useState(0)
  // biome-ignore lint/correctness/useExhaustiveDependencies: the element stays the same for the component's life
  useLayoutEffect(() => {
    const element = elementOf()!
    const measure = () => element.clientWidth > 0 && setWidth(element.clientWidth)
    measure()
    const observer = new ResizeObserver(measure)
    observer.observe(element)
    return () => observer.disconnect()
  }, [])
  return width
}

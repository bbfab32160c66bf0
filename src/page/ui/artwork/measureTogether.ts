const waiting: { element: HTMLElement; use: (width: number) => void }[] = []

/**
 * Calls `use` with the width of the element before the browser shows it. Measures all elements rendered together before
 * calling any `use`: a change in between would make the browser lay out the page again for each element.
 */
export function measureTogether(element: HTMLElement, use: (width: number) => void) {
  if (waiting.push({ element, use }) > 1) return
  queueMicrotask(() => {
    const measured = waiting.splice(0).map(({ element, use }) => ({ use, width: element.clientWidth }))
    for (const { use, width } of measured) use(width)
  })
}

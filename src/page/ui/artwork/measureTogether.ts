const waiting: { element: HTMLElement; use: (width: number) => void }[] = []

/**
 * Tells the width of an element before the browser shows it. All that were drawn together are measured before any of them
 * is changed: a change in between would make the browser lay out the page for each of them.
 */
export function measureTogether(element: HTMLElement, use: (width: number) => void) {
  if (waiting.push({ element, use }) > 1) return
  queueMicrotask(() => {
    const measured = waiting.splice(0).map(({ element, use }) => ({ use, width: element.clientWidth }))
    for (const { use, width } of measured) use(width)
  })
}

/**
 * Ignores the click that ends a long press or a drag, because it may hit whatever is under the finger by then. Browsers
 * may also count it as the second click of a double click.
 */
export function ignoreRelease() {
  const ignore = (event: Event) => event.stopPropagation()
  window.addEventListener('click', ignore, { capture: true, once: true })
  window.addEventListener('dblclick', ignore, { capture: true })
  const forget = () => {
    for (const click of ['click', 'dblclick']) window.removeEventListener(click, ignore, { capture: true })
  }
  window.addEventListener('pointerdown', forget, { capture: true, once: true })
}

/** `history.state` of the entry that `followBrowserBack` adds. */
const inside = 'inside'

/**
 * Treats a browser's Back button as the Back key, because it would otherwise leave the player. In Firefox, this includes
 * the mouse's back button, which pages can't intercept there. Adds a history entry to go back from, and returns to it
 * after each press. If `pressBack` returns false, nothing has used the key, and the next press leaves the player.
 */
export function followBrowserBack(pressBack: () => boolean, signal: AbortSignal): void {
  // The player's own window has no such button.
  if (!matchMedia('(display-mode: browser)').matches) return
  const enter = () => {
    // If the user hasn't clicked or typed anything yet, browsers would skip the entry and leave the player.
    if (navigator.userActivation.hasBeenActive && history.state !== inside) history.pushState(inside, '')
  }
  const onBack = () => {
    if (history.state !== inside && pressBack()) history.forward()
  }
  window.addEventListener('click', enter, { signal, capture: true })
  window.addEventListener('keydown', enter, { signal, capture: true })
  window.addEventListener('popstate', onBack, { signal })
}

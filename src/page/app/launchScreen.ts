/** Lets the first screen through. Until then the window shows the logo that stands in its HTML. */
export function releaseLaunchScreen() {
  document.getElementById('launch')?.remove()
}

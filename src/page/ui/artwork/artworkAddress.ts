import { tmdbImageFor } from '../../../core/discovery/tmdbItem'

/** Only a few widths, so that tiles of nearly the same size share one picture on disk. */
const widths = [80, 120, 160, 240, 320, 400, 560, 800, 1120, 1600, 2560]

/**
 * The address at which the device serves a picture. `shownWidth` is in physical pixels, unlike that of `Artwork`. It is
 * 0 for a hidden element, which gets a medium width.
 */
export function artworkAddress(src: string, shownWidth: number, widest = Number.POSITIVE_INFINITY): string {
  const needed = Math.min(shownWidth || 560, widest)
  const width = Math.min(widths.find(step => step >= needed) ?? 2560, widest)
  return `/artwork?${new URLSearchParams({ url: tmdbImageFor(src, width), width: String(width) })}`
}

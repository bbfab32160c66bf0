import { tmdbImageFor } from '../../../core/discovery/tmdbItem'

/** Few widths, so that nearly equal tiles share one picture on disk. */
const widths = [80, 120, 160, 240, 320, 400, 560, 800, 1120, 1600, 2560]

/** Where the device serves a picture; a hidden element, which has no width yet, gets a middling one. */
export function artworkAddress(src: string, shownWidth: number, widest = Number.POSITIVE_INFINITY): string {
  const needed = Math.min(shownWidth || 560, widest)
  const width = Math.min(widths.find(step => step >= needed) ?? 2560, widest)
  return `/artwork?${new URLSearchParams({ url: tmdbImageFor(src, width), width: String(width) })}`
}

/** The remaining time of a film or episode: "−1h 12m", "−41m"; empty if there is none. */
export function formatRemainingTime(seconds: number): string {
  if (seconds < 1) return ''
  const hours = Math.trunc(seconds / 3600)
  const minutes = Math.trunc(seconds / 60) - 60 * hours
  if (hours === 0) return `−${minutes}m`
  return minutes === 0 ? `−${hours}h` : `−${hours}h ${minutes}m`
}

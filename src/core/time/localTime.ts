/** "2026-12-30T11:45:02.031": the time on the clock of this device, without a zone. */
export function localTime(ms: number): string {
  const time = new Date(ms)
  const offsetMs = time.getTimezoneOffset() * 60_000
  return new Date(ms - offsetMs).toISOString().slice(0, -1)
}

/** Now for a text that is no such time. */
export function timeOfLocal(text: string): number {
  // A date alone would count as one of the zero meridian.
  const ms = /T/.test(text) ? Date.parse(text) : Number.NaN
  return Number.isNaN(ms) ? Date.now() : ms
}

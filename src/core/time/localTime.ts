/** "2026-12-30T11:45:02.031": the device's local time, without a time zone. */
export function localTime(ms: number): string {
  const time = new Date(ms)
  const offsetMs = time.getTimezoneOffset() * 60_000
  return new Date(ms - offsetMs).toISOString().slice(0, -1)
}

/** Parses a time written by `localTime`; returns the current time for anything else. */
export function timeOfLocal(text: string): number {
  // A date alone would be read as UTC.
  const ms = /T/.test(text) ? Date.parse(text) : Number.NaN
  return Number.isNaN(ms) ? Date.now() : ms
}

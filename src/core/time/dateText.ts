import { twoDigits } from './playbackTime'

const minute = 60_000
const hour = 60 * minute
const day = 24 * hour

/** In the device's time zone. */
export const isSameDay = (a: number, b: number): boolean =>
  new Date(a).toDateString() === new Date(b).toDateString()

/** "21:05", in the device's time zone. */
export function formatHourMinute(time: number): string {
  const date = new Date(time)
  return `${twoDigits(date.getHours())}:${twoDigits(date.getMinutes())}`
}

/** "05/03/2025" */
export function formatShortDate(time: number): string {
  const date = new Date(time)
  return `${twoDigits(date.getDate())}/${twoDigits(date.getMonth() + 1)}/${date.getFullYear()}`
}

/** "05/03/2025 21:05" */
export const formatShortDateTime = (time: number): string =>
  `${formatShortDate(time)} ${formatHourMinute(time)}`

/**
 * When a channel was last watched: "Hace 5 min", "Hoy a las 21:05", or "Ayer" for anything longer ago than 24 hours.
 */
export function relativeWatchTime(time: number, now = Date.now()): string {
  const passed = Math.max(0, now - time)
  if (passed < hour) return `Hace ${Math.trunc(passed / minute)} min`
  return passed < day ? `Hoy a las ${formatHourMinute(time)}` : 'Ayer'
}

/** When a list was last updated, in spans of 24 hours rather than calendar days. */
export function relativeUpdateText(time: number, now = Date.now()): string {
  const days = Math.max(0, Math.trunc((now - time) / day))
  if (days === 0) return 'hoy'
  if (days === 1) return 'ayer'
  if (days < 7) return `hace ${days} días`
  if (days < 30) return `hace ${Math.trunc(days / 7)} semanas`
  const date = new Date(time)
  return `${date.getDate()}/${date.getMonth() + 1}/${date.getFullYear()}`
}

/** "2025-03-05", in the device's time zone. */
export function isoDate(time: number): string {
  const date = new Date(time)
  return `${String(date.getFullYear()).padStart(4, '0')}-${twoDigits(date.getMonth() + 1)}-${twoDigits(date.getDate())}`
}

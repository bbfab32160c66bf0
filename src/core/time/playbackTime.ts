function parts(seconds: number) {
  const whole = Math.max(0, Math.trunc(seconds))
  return { hours: Math.trunc(whole / 3600), minutes: Math.trunc(whole / 60) % 60, seconds: whole % 60 }
}

export const twoDigits = (value: number) => String(value).padStart(2, '0')

/**
 * Position and remaining time in the player of phones and tablets, and the position at which a title resumes: "01:05",
 * "01:02:05".
 */
export function formatPlaybackTime(position: number): string {
  const { hours, minutes, seconds } = parts(position)
  return (hours ? [hours, minutes, seconds] : [minutes, seconds]).map(twoDigits).join(':')
}

/** Position and length on a TV: "01:05", "1:02:05". */
export function formatTvPlaybackTime(position: number): string {
  const { hours, minutes, seconds } = parts(position)
  const clock = `${twoDigits(minutes)}:${twoDigits(seconds)}`
  return hours ? `${hours}:${clock}` : clock
}

/**
 * The position at which an episode can be resumed, as shown in the question that appears when it is opened from the
 * series library of phones and tablets: "45s", "62m 5s".
 */
export function resumeSecondsLabel(position: number): string {
  const whole = Math.max(0, Math.trunc(position))
  const minutes = Math.trunc(whole / 60)
  return minutes ? `${minutes}m ${whole % 60}s` : `${whole}s`
}

/** The length of a film: "45min", "2h 5min". */
export function runtimeLabel(minutes: number): string {
  return minutes < 60 ? `${minutes}min` : `${Math.trunc(minutes / 60)}h ${minutes % 60}min`
}

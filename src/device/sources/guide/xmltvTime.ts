const offset = /([+-])(\d{2})(\d{2})/

/** Seconds since the epoch of "20240105203000 +0100"; without an offset the time is UTC. Null when it is no time. */
export function parseXmltvTime(text: string): number | null {
  const fields = [0, 4, 6, 8, 10, 12].map(from => numberAt(text, from, from === 0 ? 4 : 2))
  const [year, month, day, hour, minute, second] = fields as [number, number, number, number, number, number]
  const seconds = Date.UTC(year, month - 1, day, hour, minute, second) / 1000
  if (Number.isNaN(seconds)) return null
  const zone = offset.exec(text)
  if (!zone) return seconds
  const offsetSeconds = Number(zone[2]) * 3600 + Number(zone[3]) * 60
  return zone[1] === '+' ? seconds - offsetSeconds : seconds + offsetSeconds
}

/** Guides hold millions of times: reading their digits in place spares as many short texts. */
function numberAt(text: string, from: number, length: number): number {
  let value = 0
  for (let i = from; i < from + length; i++) {
    const digit = text.charCodeAt(i) - 48
    if (!(digit >= 0 && digit <= 9)) return Number.NaN
    value = value * 10 + digit
  }
  return value
}

/** After this many bytes of a list of unknown size, the progress is at one half. */
const usualBytes = 10_000_000

/**
 * How much of a list has arrived, from 0 to 1. Few servers state its size; without one, the progress slows down and
 * never reaches 1.
 */
export const fractionArrived = (received: number, total?: number): number =>
  total ? Math.min(received / total, 1) : received / (received + usualBytes)

/** Reports progress to the page; does nothing if its window has gone. */
export function report<Values extends unknown[]>(listener?: (...values: Values) => unknown) {
  return (...values: Values) => {
    Promise.resolve(listener?.(...values)).catch(() => {})
  }
}

/** Reports progress to the page, at most once per interval: for progress that changes with every chunk. */
export function reportSometimes<Values extends unknown[]>(
  listener?: (...values: Values) => unknown,
  intervalMs = 200,
) {
  const tell = report(listener)
  let last = Number.NEGATIVE_INFINITY
  return (...values: Values) => {
    const now = performance.now()
    if (now - last < intervalMs) return
    last = now
    tell(...values)
  }
}

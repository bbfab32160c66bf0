/** Tells the page how far something is; when its window has gone, nobody is told. */
export function report<Values extends unknown[]>(listener?: (...values: Values) => unknown) {
  return (...values: Values) => {
    Promise.resolve(listener?.(...values)).catch(() => {})
  }
}

/** For news that come with every piece of a download. */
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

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

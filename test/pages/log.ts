/** Events on the page, for the test to read. */
const happened: string[] = []
const patienceMs = 10_000

export const log = (event: string) => void happened.push(event)

/** Returns and clears the log, once it has at least `least` events or 10 s have passed. */
async function takeLog(least: number) {
  const end = performance.now() + patienceMs
  while (happened.length < least && performance.now() < end) await new Promise(requestAnimationFrame)
  return happened.splice(0)
}

Object.assign(window, { takeLog })

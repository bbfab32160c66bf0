/** Events on the page, for the test to read. */
const happened: string[] = []
const patienceMs = 10_000

export const log = (event: string) => void happened.push(event)

/** Waits for at least this many events, for up to 10 s. */
async function takeLog(least: number) {
  const end = performance.now() + patienceMs
  while (happened.length < least && performance.now() < end) await new Promise(requestAnimationFrame)
  return happened.splice(0)
}

Object.assign(window, { takeLog })

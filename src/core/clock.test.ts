/*
 * Drives `ManualClock` through repeating, nested and cancelled timers, then through a loop that
 * awaits `sleep`, all without waiting in real time.
 */
import { expect, test } from 'vitest'
import { ManualClock, sleep } from './clock'

test('timers run in the order in which they are due, including those set by other timers', async () => {
  const clock = new ManualClock(0)
  const events: string[] = []
  const note = (name: string) => events.push(`${name} ${clock.now()}`)
  const ticking = clock.every(400, () => note('tick'))
  clock.after(1000, () => {
    note('done')
    ticking[Symbol.dispose]()
    clock.after(50, () => note('later'))
  })
  clock.after(500, () => note('called off'))[Symbol.dispose]()
  clock.advance(2000)
  expect(events).toEqual(['tick 400', 'tick 800', 'done 1000', 'later 1050'])

  const steps = (async () => {
    for (const step of [1, 2, 3]) {
      await sleep(clock, 100)
      events.push(`step ${step}`)
    }
  })()
  // The loop sets its next `sleep` only after promises settle, so a plain `advance(300)` would
  // fire just the first.
  await clock.advanceSettled(300)
  await steps
  expect(events.at(-1)).toBe('step 3')
})

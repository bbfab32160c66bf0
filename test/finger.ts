import type { Locator, Page } from 'playwright-core'

/** Simulates a finger on the screen, with real touch events of the browser. */
export async function fingerOn(window: Page) {
  const session = await window.context().newCDPSession(window)
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd' | 'touchCancel', x = 0, y = 0) =>
    session.send('Input.dispatchTouchEvent', {
      type,
      touchPoints: type === 'touchStart' || type === 'touchMove' ? [{ x, y }] : [],
    })
  /** The middle of the target, once it has stopped moving. */
  const middleOf = async (target: Locator) => {
    await target.tap({ trial: true })
    const box = (await target.boundingBox())!
    return [box.x + box.width / 2, box.y + box.height / 2] as const
  }
  return {
    /** Puts the finger on the middle of the target, moves it by `way` and lifts it. */
    async drag(
      target: Locator,
      way: { x?: number; y?: number },
      end: 'touchEnd' | 'touchCancel' = 'touchEnd',
    ) {
      const [x, y] = await middleOf(target)
      await touch('touchStart', x, y)
      const steps = 12
      for (let step = 1; step <= steps; step++) {
        await touch('touchMove', x + ((way.x ?? 0) * step) / steps, y + ((way.y ?? 0) * step) / steps)
        await window.waitForTimeout(16)
      }
      // Rests before lifting the finger, because otherwise the page would keep scrolling.
      await window.waitForTimeout(80)
      await touch(end)
    },
    async hold(target: Locator, ms = 700) {
      await touch('touchStart', ...(await middleOf(target)))
      await window.waitForTimeout(ms)
      await touch('touchEnd')
    },
  }
}

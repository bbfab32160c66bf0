import type { Page } from 'playwright-core'
import { expect } from 'vitest'

/** Waits until closed dialogs and pages have faded out, because they can still be found until then. */
export const closedHasGone = (window: Page) =>
  window.locator('[data-closing]').first().waitFor({ state: 'detached' })

/** Waits until no animation is running, except endless ones and those of hidden elements, which the browser pauses. */
export const hasComeToRest = (window: Page) =>
  window.waitForFunction(() =>
    document.getAnimations().every(({ effect, playState }) => {
      const isEndless = effect?.getComputedTiming().endTime === Infinity
      return isEndless || playState !== 'running' || !(effect as KeyframeEffect).target?.checkVisibility()
    }),
  )

/** Waits for two frames: no user presses the next key sooner than that. */
const moment = (window: Page) =>
  window.evaluate(() => new Promise(done => requestAnimationFrame(() => requestAnimationFrame(done))))

/** Whether only a remote has this key. Playwright's keyboard can't press such keys. */
const isOnRemoteAlone = (key: string) => /^(Browser|Channel|Media)/.test(key)

const pressOnRemote = (window: Page, key: string) =>
  window.evaluate(pressed => {
    for (const type of ['keydown', 'keyup']) {
      const event = new KeyboardEvent(type, { key: pressed, bubbles: true, cancelable: true })
      document.activeElement!.dispatchEvent(event)
    }
  }, key)

/** The remote of a TV window: presses keys and waits for the focus to arrive. */
export function remoteOf(window: Page) {
  const focused = () => window.evaluate(() => (document.activeElement as HTMLElement | null)?.dataset.focus)
  let last = ''
  const press = async (...keys: string[]) => {
    for (const key of keys) {
      // Waits, because the player ignores a second OK that comes right after the first has moved the focus.
      if (key === 'Enter' && last === 'Enter') await window.waitForTimeout(450)
      if (isOnRemoteAlone(key)) await pressOnRemote(window, key)
      else await window.keyboard.press(key)
      last = key
    }
  }
  /** Waits until the element with this label has the focus, and closed dialogs and pages have faded out. */
  const focusComesTo = async (label: string, message?: string) => {
    await expect.poll(focused, { message, timeout: 15_000 }).toBe(label)
    await closedHasGone(window)
    await moment(window)
  }
  return {
    press,
    /** Presses OK long enough for it to count as held. */
    async holdOk() {
      await window.keyboard.down('Enter')
      await window.waitForTimeout(750)
      await window.keyboard.up('Enter')
      last = 'Enter'
    },
    focusComesTo,
    /** Presses the same key once per label, and waits for the focus each time. */
    async go(key: string, ...labels: string[]) {
      for (const label of labels) {
        await press(key)
        await focusComesTo(label, `${key} to ${label}`)
      }
    },
    /** Replaces the text of the focused field. */
    async write(text: string) {
      await press('Enter')
      await focusComesTo('text_entry')
      await window.getByRole('textbox').fill(text)
      await press('Enter')
      await expect.poll(() => window.getByRole('dialog').count()).toBe(0)
    },
  }
}

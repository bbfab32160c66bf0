import type { Page } from 'playwright-core'
import { expect } from 'vitest'

/** Dialogs and pages that were closed can still be found until they have faded out. */
export const closedHasGone = (window: Page) =>
  window.locator('[data-closing]').first().waitFor({ state: 'detached' })

/** What moves or unfolds has come to its end. What is covered stands still in the middle of it. */
export const hasComeToRest = (window: Page) =>
  window.waitForFunction(() =>
    document.getAnimations().every(({ effect, playState }) => {
      const isEndless = effect?.getComputedTiming().endTime === Infinity
      return isEndless || playState !== 'running' || !(effect as KeyframeEffect).target?.checkVisibility()
    }),
  )

/** Two pictures: no thumb is quicker with its next key. */
const moment = (window: Page) =>
  window.evaluate(() => new Promise(done => requestAnimationFrame(() => requestAnimationFrame(done))))

/** No keyboard of the test tool knows these. */
const isOnRemoteAlone = (key: string) => /^(Browser|Channel|Media)/.test(key)

const pressOnRemote = (window: Page, key: string) =>
  window.evaluate(pressed => {
    for (const type of ['keydown', 'keyup']) {
      const event = new KeyboardEvent(type, { key: pressed, bubbles: true, cancelable: true })
      document.activeElement!.dispatchEvent(event)
    }
  }, key)

/** The remote of a TV window: presses keys and waits for where they lead. */
export function remoteOf(window: Page) {
  const focused = () => window.evaluate(() => (document.activeElement as HTMLElement | null)?.dataset.focus)
  let last = ''
  const press = async (...keys: string[]) => {
    for (const key of keys) {
      // The second OK of a quick pair does nothing to what the first has brought.
      if (key === 'Enter' && last === 'Enter') await window.waitForTimeout(450)
      if (isOnRemoteAlone(key)) await pressOnRemote(window, key)
      else await window.keyboard.press(key)
      last = key
    }
  }
  /** The focus is there, and what was closed has faded out. */
  const focusComesTo = async (label: string, message?: string) => {
    await expect.poll(focused, { message, timeout: 15_000 }).toBe(label)
    await closedHasGone(window)
    await moment(window)
  }
  return {
    press,
    /** Long enough for what holding OK does. */
    async holdOk() {
      await window.keyboard.down('Enter')
      await window.waitForTimeout(750)
      await window.keyboard.up('Enter')
      last = 'Enter'
    },
    focusComesTo,
    /** Presses the same key from one place to the next. */
    async go(key: string, ...labels: string[]) {
      for (const label of labels) {
        await press(key)
        await focusComesTo(label, `${key} to ${label}`)
      }
    },
    /** Writes into the field that has the focus. */
    async write(text: string) {
      await press('Enter')
      await focusComesTo('text_entry')
      await window.getByRole('textbox').fill(text)
      await press('Enter')
      await expect.poll(() => window.getByRole('dialog').count()).toBe(0)
    },
  }
}

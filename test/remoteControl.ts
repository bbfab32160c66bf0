import type { Page } from 'playwright-core'
import { expect } from 'vitest'

/** The remote of a TV window: presses keys and waits for where they lead. */
export function remoteOf(window: Page) {
  const focused = () => window.evaluate(() => (document.activeElement as HTMLElement | null)?.dataset.focus)
  const press = async (...keys: string[]) => {
    for (const key of keys) await window.keyboard.press(key)
  }
  /** The focus is there, and what was closed has faded out. */
  const focusComesTo = async (label: string, message?: string) => {
    await expect.poll(focused, { message, timeout: 15_000 }).toBe(label)
    await expect.poll(() => window.locator('[data-closing]').count()).toBe(0)
  }
  return {
    press,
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

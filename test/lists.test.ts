/*
 * Tests focus, scrolling and speed of the app's lists on small pages made for the purpose.
 * `openTestPage` opens one by name and returns helpers to press keys, read the focused element and
 * the log, and call functions of the page. The grid has five columns, so moving down adds 5 to the
 * index, which most of the expected cell numbers rest on. Checks of scrolling wait or poll first,
 * because the list may still be moving.
 */
import { afterAll, expect, test } from 'vitest'
import { closeTestPages, openTestPage } from './pages/open'
import { closeBrowser } from './player'

afterAll(async () => {
  await closeBrowser()
  await closeTestPages()
})

test('arrow keys move through a grid of 100,000 items, and leave it at the edges', async () => {
  const { press, focused, log, call } = await openTestPage('LongGrid')
  expect(await focused()).toBe('side')
  // Enters the grid at cell 0 and goes on to 5, 6 and 11, where Enter logs the item.
  await press('ArrowRight', 'ArrowDown', 'ArrowRight', 'ArrowDown', 'Enter')
  expect(await focused()).toBe('cell_11')
  // Two presses lead up from 11 to 6 and 1, and the third is logged as `up`. Three presses to the
  // right then reach 4, the end of the row, and the fourth is logged as `right`. Neither edge
  // moves the focus.
  await press('ArrowUp', 'ArrowUp', 'ArrowUp', 'ArrowRight', 'ArrowRight', 'ArrowRight', 'ArrowRight')
  expect(await focused()).toBe('cell_4')
  expect(await log()).toEqual(['item 11', 'up', 'right'])
  await call('focusItem', 99_999)
  expect(await focused()).toBe('cell_99999')
  await expect.poll(log).toContain('near end')
  await press('ArrowDown')
  expect(await focused()).toBe('below')
})

test('the focus stays on its item while the viewer scrolls, and the next key returns to it', async () => {
  const { window, press, focused, call } = await openTestPage('LongGrid')
  await call('focusItem', 57_003)
  // The wheel acts on what lies under the mouse, so the pointer has to be over the grid.
  await window.mouse.move(500, 300)
  await window.waitForTimeout(300)
  await window.mouse.wheel(0, -9000)
  // The focused cell must stay in the document although it is far out of view, or this could not
  // measure it.
  await expect.poll(() => window.locator('[data-focus=cell_57003]').evaluate(isInSight)).toBe(false)
  await press('ArrowDown')
  // One row below the focused cell, 57,003 + 5, and not a cell near the place scrolled to.
  expect(await focused()).toBe('cell_57008')
  await expect.poll(() => window.locator('[data-focus=cell_57008]').evaluate(isInSight)).toBe(true)
})

test('the channel keys of a remote leave the focus in sight', async () => {
  const { window, press, focused, call } = await openTestPage('LongGrid')
  await call('focusItem', 57_003)
  const cell = window.locator('[data-focus=cell_57003]')
  await expect.poll(() => cell.evaluate(isInSight)).toBe(true)
  for (const key of ['PageDown', 'PageUp']) {
    // Checked after each direction, because at the end the second key would have undone the
    // scrolling of the first.
    await press(key, key)
    await window.waitForTimeout(300)
    expect([await focused(), await cell.evaluate(isInSight)]).toEqual(['cell_57003', true])
  }
})

test('a page opened on top leaves the list unchanged', async () => {
  const { window, press, focused, call } = await openTestPage('LongGrid')
  await call('focusItem', 57_003)
  const cell = window.locator('[data-focus=cell_57003]')
  await expect.poll(() => cell.evaluate(isInSight)).toBe(true)
  // The list must have come to rest, since the position is later compared exactly.
  await window.waitForTimeout(250)
  const place = await cell.boundingBox()
  await call('openAbove')
  await expect.poll(() => cell.isVisible()).toBe(false)
  await press('Backspace')
  expect(await focused()).toBe('cell_57003')
  expect(await cell.boundingBox()).toEqual(place)
})

test('a shorter list keeps the focus on a remaining item, and an item requested too early gets it later', async () => {
  const { focused, call } = await openTestPage('LongGrid')
  await call('focusItem', 500)
  // Item 500 no longer exists, so the focus has to move to one of the items 0 to 6.
  await call('setCount', 7)
  await expect.poll(focused).toMatch(/cell_[0-6]$/)
  // With 7 items there is no item 40 yet. The request must be kept until the list has grown.
  await call('focusItem', 40)
  await call('setCount', 100)
  await expect.poll(focused).toBe('cell_40')
})

test('tiles take exactly the place of their loading placeholders', async () => {
  const { window } = await openTestPage('Cells')
  const places = (cells: string) =>
    window.locator(cells).evaluateAll(elements =>
      elements.slice(0, 7).map(element => {
        const { x, y, width, height } = element.getBoundingClientRect()
        return [x, y, width, height].map(Math.round)
      }),
    )
  expect(await places('[data-focus^=list_]')).toEqual(await places('[aria-busy] > div'))
})

test('arrow keys move through rows of different heights and a horizontal row', async () => {
  const { press, focused } = await openTestPage('Rows')
  await press(...Array(12).fill('ArrowDown'), 'ArrowRight', 'ArrowRight', 'ArrowRight', 'ArrowUp')
  expect(await focused()).toBe('row_12')
  // A single press leads from row 12 straight back to the card that had the focus before.
  await press('ArrowRight')
  expect(await focused()).toBe('card_2')
})

test('responds to keys as quickly with 100,000 items as with 200', async () => {
  const { window, focused, call } = await openTestPage('LongGrid')
  // Returns the median response time. Presses the key as often as a held key repeats, so that scrolling is included.
  const answerTimeFrom = async (index: number) => {
    await call('focusItem', index)
    await window.waitForTimeout(300)
    // Measures inside the page, so that the time for passing keys from the test to the browser
    // isn't counted.
    return window.evaluate(async () => {
      const times: number[] = []
      for (let press = 0; press < 31; press++) {
        const start = performance.now()
        document.activeElement!.dispatchEvent(
          new KeyboardEvent('keydown', { key: 'ArrowDown', bubbles: true }),
        )
        // `dispatchEvent` returns after all listeners have run, so this covers the work done
        // directly in response to the key.
        times.push(performance.now() - start)
        await new Promise(resolve => setTimeout(resolve, 33))
      }
      // Of 31 sorted times, index 15 is the middle one. A few slow presses hardly change it.
      return times.sort((a, b) => a - b)[15]!
    })
  }
  const inLongList = await answerTimeFrom(50_000)
  // All 31 presses must have counted: 50,000 + 31 × 5 = 50,155.
  expect(await focused()).toBe(`cell_${50_000 + 31 * 5}`)
  await call('setCount', 200)
  // Ends at cell 155, so even the short list of 200 has no edge in the way.
  const inShortList = await answerTimeFrom(0)
  // The fixed 3 ms matter when the times are tiny: with 0.2 ms for the short list, the limit is
  // 3.6 ms.
  expect(inLongList).toBeLessThan(3 * inShortList + 3)
})

test('holding Down keeps the focus in view, even on a slow machine, and causes few layouts', async () => {
  const { window, focused, call } = await openTestPage('LongGrid')
  const tools = await window.context().newCDPSession(window)
  await tools.send('Performance.enable')
  // The browser counts layouts from the start, so only the difference between two readings is of
  // use.
  const layouts = async () => {
    const { metrics } = await tools.send('Performance.getMetrics')
    return metrics.find(({ name }) => name === 'LayoutCount')!.value
  }
  await call('focusItem', 0)
  await window.waitForTimeout(300)
  for (const rate of [1, 8]) {
    await tools.send('Emulation.setCPUThrottlingRate', { rate })
    const before = await layouts()
    const outOfSight = await window.evaluate(async () => {
      let lost = 0
      for (let step = 0; step < 60; step++) {
        // The first event is a fresh press and the rest are repeats, as when a key is held.
        const key = new KeyboardEvent('keydown', { key: 'ArrowDown', bubbles: true, repeat: step > 0 })
        document.activeElement!.dispatchEvent(key)
        await new Promise(resolve => setTimeout(resolve, 33))
        const { top, bottom } = document.activeElement!.getBoundingClientRect()
        if (top < 0 || bottom > innerHeight) lost++
      }
      return lost
    })
    // Allows one step that leaves the focus out of view: when the list first scrolls, it is still moving when the
    // position is measured.
    expect(outOfSight, `${rate} times slower`).toBeLessThanOrEqual(1)
    // Allows fewer than 30 layouts for scrolling: the measurements above cause another 60, one per step.
    expect((await layouts()) - before).toBeLessThan(90)
  }
  // Two rounds of 60 steps with 5 cells each make 600. The second round continues where the first
  // ended.
  expect(await focused()).toBe('cell_600')
})

/**
 * Playwright sends the source of this function to the page, so it may use only its argument and
 * what the browser provides. The whole height has to be visible: an element cut off at the top or
 * bottom counts as out of sight.
 */
function isInSight(element: Element) {
  const { top, bottom } = element.getBoundingClientRect()
  return top >= 0 && bottom <= innerHeight
}

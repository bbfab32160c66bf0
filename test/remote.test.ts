/*
 * Opens the test pages 'Screen' and 'Writing' in a browser, sends them key, mouse and touch input,
 * and checks where the focus lands and what the page has logged. Each test opens a page of its own
 * through openTestPage, so focus and log start afresh, and the browser is shared until the end.
 * The expectations treat log() as emptying what it returns: a later read contains only what
 * happened since the last one. Where a change is expected, the tests poll for it. Where nothing
 * may happen, they wait a fixed time first, because a poll would succeed before a late effect
 * could show.
 */
import { afterAll, describe, expect, test } from 'vitest'
import { closeTestPages, openTestPage } from './pages/open'
import { closeBrowser } from './player'

afterAll(async () => {
  await closeBrowser()
  await closeTestPages()
})

describe('focus', () => {
  // Up at "a" and Left at "b" lead nowhere, so the first four keys end on "b" and its Enter makes
  // the only log entry. After Right to "open" and Down to "hold", Left returns to "b" and Right to
  // "hold", not to the first element of either scope.
  test('arrows stay in their scope, a key can lead out of it, and each scope remembers its position', async () => {
    const { press, focused, log } = await openTestPage('Screen')
    expect(await focused()).toBe('a')
    await press('ArrowUp', 'ArrowDown', 'ArrowLeft', 'Enter')
    expect(await focused()).toBe('b')
    await press('ArrowRight')
    expect(await focused()).toBe('open')
    await press('ArrowRight', 'ArrowDown', 'ArrowLeft')
    expect(await focused()).toBe('b')
    await press('ArrowRight')
    expect(await focused()).toBe('hold')
    expect(await log()).toEqual(['b'])
  })

  test('one press of OK does one thing, however long it is held', async () => {
    const { window, press, log } = await openTestPage('Screen')
    // The attribute has no value while the button is down, so its presence is tested and not its
    // content.
    const isDown = () => window.locator('[data-focus=a]').evaluate(target => 'down' in target.dataset)
    await window.keyboard.down('Enter')
    // A second down without an up in between is what Playwright sends as a repeated key, like a
    // key that is held.
    await window.keyboard.down('Enter')
    expect(await isDown()).toBe(true)
    await window.keyboard.up('Enter')
    expect(await isDown()).toBe(false)
    await press('Space')
    await window.click('[data-focus=a]')
    // One entry each for the held Enter, Space and the click. A repeat that counted as a press
    // would add a fourth.
    expect(await log()).toEqual(['a', 'a', 'a'])
  })

  test('distinguishes a long press from a short one, by key and by mouse', async () => {
    const { window, press, log, focused } = await openTestPage('Screen')
    // Right and Down lead from "a" over "open" to "hold". There a brief Enter logs "short", and
    // the menu key logs "menu" without any holding.
    await press('ArrowRight', 'ArrowDown', 'Enter', 'ContextMenu')
    expect(await log()).toEqual(['short', 'menu'])
    for (const input of [window.keyboard, window.mouse]) {
      // The mouse presses wherever the pointer is, so it has to be over the tile first. The
      // keyboard acts on the focused element and needs no such step.
      if (input === window.mouse) await window.hover('[data-focus=hold]')
      await (input === window.keyboard ? window.keyboard.down('Enter') : window.mouse.down())
      expect(await window.getAttribute('[data-focus=hold]', 'data-pressed')).toBe('')
      await window.waitForTimeout(750)
      await (input === window.keyboard ? window.keyboard.up('Enter') : window.mouse.up())
      // A single entry shows that the release after a long press doesn't add a "short" one.
      expect(await log()).toEqual(['long'])
    }
    await window.click('[data-focus=hold]', { button: 'right' })
    expect(await log()).toEqual(['menu'])
    // The arrow moves the focus away while OK is down: the tile must not act later.
    await window.keyboard.down('Enter')
    // Up moves from "hold" to "open" before Enter is released, so the release arrives at another
    // element than the press. Neither may react: "hold" logs nothing, and "open" doesn't open its
    // page.
    await press('ArrowUp')
    await window.keyboard.up('Enter')
    await window.waitForTimeout(750)
    expect([await focused(), await log()]).toEqual(['open', []])
  })

  test('a target can be focused before it is rendered, unless the viewer moves on', async () => {
    const { focused, call } = await openTestPage('Screen')
    // The request finds no element yet, so the focus stays on "a" and the request remains pending
    // until showLate renders the target.
    await call('focusLate')
    expect(await focused()).toBe('a')
    await call('showLate')
    await expect.poll(focused).toBe('late')

    const other = await openTestPage('Screen')
    await other.call('focusLate')
    // Moving to "b" cancels the pending request, so the target that appears afterwards must not
    // take the focus.
    await other.press('ArrowDown')
    await other.call('showLate')
    // The focus is on "b" already, so polling would pass at once. The wait gives a wrong, late
    // jump the time to happen.
    await other.window.waitForTimeout(100)
    expect(await other.focused()).toBe('b')
  })

  test('a fallback takes the focus when the target can’t', async () => {
    const { focused, call } = await openTestPage('Screen')
    // Without a call of showLate the preferred target doesn't exist, so the focus goes to "open"
    // at the side.
    await call('focusLateOrSide')
    await expect.poll(focused).toBe('open')
  })

  test('a key pressed in the very next frame is not undone', async () => {
    const { window, focused, call } = await openTestPage('Screen')
    await call('showLate')
    await call('focusLateOrSide')
    await expect.poll(focused).toBe('late')
    // Takes the focus away from "late" again, so that the next request really has to move it.
    await window.focus('[data-focus=a]')
    // Runs inside the page, because separate calls from the test couldn't guarantee that the key
    // arrives exactly one frame after the request.
    await window.evaluate(async () => {
      const picture = () => new Promise(requestAnimationFrame)
      const { focusLateOrSide } = window as unknown as { focusLateOrSide: () => void }
      focusLateOrSide()
      await picture()
      const up = new KeyboardEvent('keydown', { key: 'ArrowUp', bubbles: true })
      document.activeElement!.dispatchEvent(up)
      // Two more frames let a repeated attempt to focus the target run, if there is one, before
      // the result is read.
      await picture()
      await picture()
    })
    // Up leads from "late" to "c". Finding "late" here would mean that the request had taken the
    // focus back after the key.
    expect(await focused()).toBe('c')
  })

  test('when the focused element is removed, its neighbour gets the focus', async () => {
    const { press, focused } = await openTestPage('Screen')
    // The keys go from "a" over "open" and "hold" to the row that removes itself on Enter. Either
    // neighbour, "hold" above or "off" below, is accepted.
    await press('ArrowRight', 'ArrowDown', 'ArrowDown', 'Enter')
    await expect.poll(focused).toMatch(/hold|off/)
  })

  test('when the focused element is removed under a page, the focus returns to the same part of the screen', async () => {
    const { press, focused, call } = await openTestPage('Screen')
    await press('ArrowRight', 'Enter')
    await expect.poll(focused).toBe('page ask')
    // Removes "open" while the page it opened still covers it, so closing the page can't simply
    // focus the opener again. The focus must go to "hold" beside it, not back to "a" where the
    // screen starts.
    await call('removeOpener')
    await press('Backspace')
    await expect.poll(focused).toBe('hold')
  })

  test('a text field handles the keys for typing and passes on those that lead out', async () => {
    const { window, press, focused, log } = await openTestPage('Screen')
    await window.focus('[data-focus=field]')
    // The two Backspaces delete the space and the "m" again, which leaves "ab", and Left puts the
    // caret between the two letters. The space must not press anything, hence the empty log.
    await press('End', 'm', ' ', 'Backspace', 'Backspace', 'ArrowLeft')
    expect(await window.inputValue('[data-focus=field]')).toBe('ab')
    expect(await focused()).toBe('field')
    expect(await log()).toEqual([])
    // The first Left moves the caret to the start of the text. Only the second has nowhere to go
    // within the field and leads out to "a".
    await press('ArrowLeft', 'ArrowLeft')
    expect(await focused()).toBe('a')
  })

  test('the remote types with the on-screen keyboard, and a real keyboard works as usual', async () => {
    const { window, press, focused } = await openTestPage('Writing')
    // The page shows the confirmed text between angle brackets, so this differs from what is still
    // being typed in the field.
    const value = () => window.getByText(/^<.*>$/).innerText()
    // Each way is a direction and a count: "R9" presses ArrowRight nine times and "D3" presses
    // ArrowDown three times. Any letter but R means down.
    const goTo = async (...ways: string[]) => {
      for (const way of ways)
        await press(...Array(Number(way.slice(1))).fill(`Arrow${way[0] === 'R' ? 'Right' : 'Down'}`))
    }
    await press('Enter')
    await expect.poll(focused).toBe('text_entry')
    // Presses the on-screen keys for "w", "http://", capitals, "D" and OK.
    await goTo('R1')
    await press('Enter')
    await goTo('D3', 'R1')
    await press('Enter')
    await goTo('D1')
    await press(
      'ArrowLeft',
      'ArrowLeft',
      'Enter',
      'ArrowUp',
      'ArrowUp',
      'ArrowUp',
      'ArrowRight',
      'ArrowRight',
      'Enter',
    )
    await goTo('D3', 'R9')
    await press('Enter')
    await expect.poll(value).toBe('<whttp://D>')

    // Deletes the last letter. Back then hides the on-screen keyboard and keeps the text.
    await expect.poll(focused).toBe('Nombre')
    await press('Enter')
    await expect.poll(focused).toBe('text_entry')
    // The keyboard opens on OK, with the delete key to its left. Escape then leaves the field
    // itself open, which is why its value can still be read.
    await press('ArrowLeft', 'Enter', 'Escape')
    expect(await window.inputValue('[data-focus=text_entry]')).toBe('whttp://')
    await press('Enter')
    // The remote's digit keys type digits, and the on-screen keyboard stays open for other characters.
    await press('8', '0', 'ArrowUp', 'ArrowUp', 'Enter')
    expect(await window.inputValue('[data-focus=text_entry]')).toBe('whttp://80b')
    // Two steps down undo the two steps up to "b" and return to OK, which confirms the text.
    await press('ArrowDown', 'ArrowDown', 'Enter')
    await expect.poll(value).toBe('<whttp://80b>')

    // Typing or pasting opens the field automatically, and Enter then confirms it.
    await expect.poll(focused).toBe('Nombre')
    await window.keyboard.type('Faro')
    await window.keyboard.press('Enter')
    await expect.poll(value).toBe('<Faro>')
    await expect.poll(focused).toBe('Nombre')
    // Typing replaces the text, unless the caret was moved first.
    await press('Enter')
    await expect.poll(focused).toBe('text_entry')
    await press('End', 's', 'Enter')
    await expect.poll(value).toBe('<Faros>')
    await expect.poll(focused).toBe('Nombre')
    // Moving by words counts, too, and pasting replaces the text like typing.
    const entered = () => window.inputValue('[data-focus=text_entry]:focus')
    await press('Enter')
    await expect.poll(focused).toBe('text_entry')
    // Moves the caret to the start of "Faros", so "x" is inserted there. If the move didn't count,
    // the "x" would replace the whole text.
    await press('Control+ArrowLeft', 'x')
    expect(await entered()).toBe('xFaros')
    // Copies "xFaros" and leaves without confirming, so the field opens with "Faros" next time.
    // Pasting must then give "xFaros", not "FarosxFaros".
    await press('Control+a', 'Control+c', 'Escape')
    await expect.poll(focused).toBe('Nombre')
    await press('Enter')
    await expect.poll(focused).toBe('text_entry')
    await press('Control+v')
    expect(await entered()).toBe('xFaros')
    await press('Escape')
    await expect.poll(focused).toBe('Nombre')
    // A shortcut doesn't select the text, even if Ctrl is released first. Otherwise, the next on-screen key would
    // replace it.
    await press('Enter')
    await expect.poll(focused).toBe('text_entry')
    // Playwright's combined presses release the modifier last, so the other order has to be
    // spelled out key by key.
    await window.keyboard.down('Control')
    await window.keyboard.down('c')
    await window.keyboard.up('Control')
    await window.keyboard.up('c')
    await press('Control+f', 'Meta+f', 'ArrowUp', 'ArrowUp', 'Enter')
    expect(await entered()).toBe('Farosb')
    // After the on-screen keyboard was used, the first Escape hides it and the second leaves the
    // field.
    await press('Escape', 'Escape')
    await expect.poll(focused).toBe('Nombre')
    // "x" replaces the text and Backspace deletes it, which leaves the field empty but open. The
    // next Backspace closes it, and the confirmed text is still "Faros".
    await press('x', 'Backspace')
    expect(await focused()).toBe('text_entry')
    // With nothing left to delete, Backspace means Back.
    await press('Backspace')
    await expect.poll(focused).toBe('Nombre')
    expect(await value()).toBe('<Faros>')
  })

  test('the focus only glows on the TV, but also works on a phone', async () => {
    const looks = async (
      device: 'tv' | 'phone',
      reducedMotion: 'reduce' | 'no-preference' = 'no-preference',
    ) => {
      const { window, press, log } = await openTestPage('Screen', device)
      await window.emulateMedia({ reducedMotion })
      await window.focus('[data-focus=a]')
      // Lets the transition to the focused look finish, because the computed style would otherwise
      // show a value in between.
      await window.waitForTimeout(250)
      await press('Enter')
      const look = await window.evaluate(() => {
        const { boxShadow, transform, borderTopWidth } = getComputedStyle(document.activeElement!)
        return { glows: boxShadow !== 'none', grows: transform !== 'none', borderTopWidth }
      })
      return { ...look, log: await log() }
    }
    expect(await looks('tv')).toMatchObject({ glows: true, grows: true, log: ['a'] })
    // With reduced motion the glow has to stay, as it alone still marks the focus once the growing
    // is gone.
    expect(await looks('tv', 'reduce')).toMatchObject({ glows: true, grows: false })
    expect(await looks('phone')).toMatchObject({ glows: false, grows: false, log: ['a'] })
  })
})

describe('pages and dialogs', () => {
  test('Back only closes the topmost page or dialog, and restores the focus before the opener continues', async () => {
    const { press, focused, log } = await openTestPage('Screen')
    await press('ArrowRight', 'Enter')
    await expect.poll(focused).toBe('page ask')
    await press('Enter')
    await expect.poll(focused).toBe('yes')
    await press('Escape')
    await expect.poll(focused).toBe('page ask')
    // Opens the dialog again and answers with the button below "yes". The log tells the two
    // endings apart: undefined for dismissing the dialog, false for answering no.
    await press('Enter', 'ArrowDown', 'Enter')
    expect(await log(2)).toEqual(['answer undefined', 'answer false'])
    await press('Backspace')
    // The opener logs the focus at the moment it continues, so "focus on open" proves that the
    // focus was restored before that.
    expect(await log(1)).toEqual(['page closed with undefined, focus on open'])
    await press('Backspace')
    expect(await log()).toEqual(['back on the screen'])
  })

  test('the browser’s Back button closes the topmost page instead of leaving the player', async () => {
    const { window, press, focused, log } = await openTestPage('Screen')
    await press('ArrowRight', 'Enter')
    await expect.poll(focused).toBe('page ask')
    await press('Enter')
    await expect.poll(focused).toBe('yes')
    // Each step back in the history closes one layer: first the dialog, which uncovers "page ask",
    // then the page, which uncovers "open".
    for (const below of ['page ask', 'open']) {
      await window.goBack()
      await expect.poll(focused).toBe(below)
    }
    expect(await log(2)).toEqual(['answer undefined', 'page closed with undefined, focus on open'])
  })

  test('holding Back closes one page, and holding OK doesn’t press what opens under it', async () => {
    const { window, press, focused, log } = await openTestPage('Screen')
    await press('ArrowRight', 'Enter')
    await expect.poll(focused).toBe('page ask')
    // Keeps the next Enter from being taken for the second half of a double press.
    await window.waitForTimeout(450)
    await window.keyboard.down('Enter')
    await expect.poll(focused).toBe('yes')
    // The repeat and the release both arrive while "yes" has the focus. The empty log shows that
    // neither of them answers the dialog.
    await window.keyboard.down('Enter')
    await window.keyboard.up('Enter')
    expect(await log()).toEqual([])
    // The repeated Backspace must not close the page as well, so the focus stops at "page ask".
    await window.keyboard.down('Backspace')
    await window.keyboard.down('Backspace')
    await window.keyboard.up('Backspace')
    expect(await focused()).toBe('page ask')
  })

  test('the second OK of a double press doesn’t affect what the first one opened', async () => {
    const { window, press, focused, log } = await openTestPage('Screen')
    await press('ArrowRight', 'Enter')
    await expect.poll(focused).toBe('page ask')
    // Both follow closely on the Enter that opened the page, so neither may open the dialog. After
    // the pause the same key does.
    for (const _ of [1, 2]) await window.keyboard.press('Enter')
    await window.waitForTimeout(500)
    expect([await focused(), await log()]).toEqual(['page ask', []])
    await window.keyboard.press('Enter')
    await expect.poll(focused).toBe('yes')
  })

  test('the second of several quick clicks doesn’t affect what the first one opened or closed', async () => {
    const { window, focused, log } = await openTestPage('Screen')
    // The delay holds the button down for 60 ms per click, which spreads the clicks out like those
    // of a hand.
    const click = (label: string, clickCount = 1) =>
      window.click(`[data-focus="${label}"]`, { clickCount, delay: 60 })
    await click('open')
    await click('page ask', 2)
    await window.waitForTimeout(500)
    expect([await focused(), await log()]).toEqual(['yes', []])
    await click('no')
    // Takes the entry for the answer out of the log, so that the loop below sees only the pages it
    // closes.
    await log(1)
    // Like the player's picture, which accepts a double click that opens the player, but not one that closes a sheet.
    await window.locator('[data-focus="page done"]').evaluate(button => (button.dataset.doubleClick = ''))
    // Two clicks close only the second page. A third one also gets through to "page done"
    // underneath and closes that page too, so this case must come last: "page deeper" is gone
    // afterwards.
    for (const [clicks, closed] of [
      [2, ['second']],
      [3, ['second', 'page']],
    ] as const) {
      await click('page deeper')
      await click('second done', clicks)
      await window.waitForTimeout(500)
      expect((await log()).map(line => line.split(' ')[0])).toEqual(closed)
    }
  })

  test('code that continues after a page has closed knows if the viewer has moved on by key or mouse', async () => {
    const { window, press } = await openTestPage('Screen')
    const click = (label: string, clickCount = 1) =>
      window.click(`[data-focus="${label}"]`, { clickCount, delay: 60 })
    const hasMovedOn = () => window.evaluate('hasMovedOn()')
    for (const moveOn of [() => press('ArrowDown'), () => click('a')]) {
      await click('open')
      // The second half of a double click doesn't count.
      await click('page done', 2)
      expect(await hasMovedOn()).toBe(false)
      // The pause separates the next input from the double click, so that it counts as a move of
      // its own.
      await window.waitForTimeout(500)
      await moveOn()
      expect(await hasMovedOn()).toBe(true)
    }
  })

  test('a double click that removes a row doesn’t press the next one', async () => {
    const { window } = await openTestPage('Screen')
    const next = window.locator('[data-focus=off]')
    // Records a click on the button itself, because the row that follows may slide under the
    // pointer when the clicked one goes.
    await next.evaluate(button => button.addEventListener('click', () => (button.dataset.clicked = '')))
    await window.click('[data-focus=remove]', { clickCount: 2, delay: 60 })
    expect(await window.locator('[data-focus=remove]').count()).toBe(0)
    expect(await next.getAttribute('data-clicked')).toBeNull()
  })

  test('a double click on a field opens it for typing', async () => {
    const { window } = await openTestPage('Writing')
    await window.dblclick('[data-focus=Nombre]', { delay: 60 })
    // Gives the second click time to do harm, such as closing the field again, before the typing
    // starts.
    await window.waitForTimeout(500)
    await window.keyboard.type('Faro')
    expect(await window.inputValue('[data-focus=text_entry]')).toBe('Faro')
  })

  test('the second OK of a double press has no effect even if the page is too busy to handle it soon', async () => {
    const { window, press, focused, log } = await openTestPage('Screen')
    await press('ArrowRight')
    // Blocks the page for 800 ms from the moment the first Enter moves the focus. The second Enter
    // is handled only after that, so the page must go by when the key was pressed, not by when its
    // handler runs.
    await window.evaluate(() =>
      addEventListener(
        'focusin',
        ({ timeStamp }) => {
          while (performance.now() < timeStamp + 800);
        },
        { once: true },
      ),
    )
    // Sends the second press without waiting for the first to be handled, which would take until
    // the page is free again.
    await Promise.all([window.keyboard.press('Enter'), window.keyboard.press('Enter')])
    await window.waitForTimeout(500)
    expect([await focused(), await log()]).toEqual(['page ask', []])
  })

  test('the page under a dialog can’t be reached, and a tap beside the dialog dismisses it', async () => {
    const { window, press, focused, log } = await openTestPage('Screen', 'phone')
    await window.focus('[data-focus=open]')
    // The first Enter opens the page and the second its dialog. On the phone the focus goes to an
    // element whose label starts with "dialog", not to "yes" as on the TV.
    await press('Enter', 'Enter')
    await expect.poll(focused).toMatch(/^dialog/)
    await window.waitForTimeout(300)
    await window.touchscreen.tap(20, 800)
    expect(await log(1)).toEqual(['answer undefined'])
    // Only the dialog is gone. The page is visible again and still hides the screen below, until
    // Backspace closes the page too.
    expect(await window.getByText('answer undefined').isVisible()).toBe(true)
    expect(await window.locator('[data-focus=a]').isVisible()).toBe(false)
    await press('Backspace')
    await expect.poll(() => window.locator('[data-focus=a]').isVisible()).toBe(true)
  })

  test('a sheet closes when pulled down, and stays when pulled only a little', async () => {
    const { window, press, log } = await openTestPage('Screen', 'phone')
    await window.focus('[data-focus=open]')
    await press('Enter')
    await window.tap('[data-focus="page sheet"]')
    await window.waitForTimeout(350)
    // Playwright's touchscreen can only tap, so the drag is sent through the browser's debugging
    // protocol.
    const touch = await window.context().newCDPSession(window)
    const pull = async (distance: number) => {
      const { x, y } = (await window.locator('[data-focus=one]').boundingBox())!
      const at = (moved: number) => [{ x: x + 5, y: y + 5 + moved }]
      await touch.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints: at(0) })
      // Moves the finger in four steps, for 110 pixels to 27.5, 55, 82.5 and 110, with pauses so
      // that the page sees a drag and not a jump.
      for (const share of [0.25, 0.5, 0.75, 1]) {
        await touch.send('Input.dispatchTouchEvent', { type: 'touchMove', touchPoints: at(distance * share) })
        await window.waitForTimeout(30)
      }
      await touch.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] })
    }
    await pull(25)
    await window.waitForTimeout(250)
    expect(await log()).toEqual([])
    await pull(110)
    expect(await log(1)).toEqual(['chosen undefined'])
  })

  test('a replaced page ends without a result; the new one returns to the first', async () => {
    const { window, press, focused, log } = await openTestPage('Screen')
    await press('ArrowRight', 'Enter')
    await expect.poll(focused).toBe('page ask')
    await window.click('[data-focus="page replace"]')
    await expect.poll(focused).toBe('other ask')
    // The replaced page's opener continues when the new page already has the focus, so it finds
    // "other ask" and not its own button.
    expect(await log(1)).toEqual(['page closed with undefined, focus on other ask'])
    await press('Backspace')
    await expect.poll(focused).toBe('open')
  })

  test('Back right after a page was replaced closes both', async () => {
    const { window, press, focused } = await openTestPage('Screen')
    await press('ArrowRight', 'Enter')
    await expect.poll(focused).toBe('page ask')
    await window.focus('[data-focus="page replace"]')
    // Sends both keys inside the page, one frame apart, so that Backspace arrives while the
    // replacement is still under way. Each key goes to the element focused at that moment.
    await window.evaluate(async () => {
      for (const key of ['Enter', 'Backspace']) {
        document.activeElement!.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true }))
        await new Promise(requestAnimationFrame)
      }
    })
    await expect.poll(focused).toBe('open')
    // Checks once more after a pause, because the new page could still appear after the focus was
    // back on "open".
    await window.waitForTimeout(500)
    expect(await focused()).toBe('open')
  })

  test('a page that fails to render closes again with a message', async () => {
    const { window, press, focused } = await openTestPage('Screen')
    await press('ArrowRight', 'Enter')
    await window.click('[data-focus="page breaks"]')
    await expect.poll(() => window.getByText('No se ha podido mostrar').isVisible()).toBe(true)
    // The focus is back on the button that opened the failing page, so the viewer can go on from
    // there.
    expect(await focused()).toBe('page breaks')
  })
})

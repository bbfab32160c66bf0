/*
 * Checks how the player's shell moves between its sections, using a test page whose simple
 * sections write what happens to them into a log. Tests set the state of the catalog and of
 * imports through `call`, act with keys, taps or window sizes, and then compare the focus and the
 * log. Reading the log also empties it, so a bare `await log()` discards what came before the step
 * under test. Televisions have a row of tabs, while phones and tablets have their own navigation,
 * and a resized window can change from one to the other.
 */
import { afterAll, describe, expect, test, vi } from 'vitest'
import { closeTestPages, openTestPage } from './pages/open'
import { closeBrowser, type screens } from './player'

afterAll(async () => {
  await closeBrowser()
  await closeTestPages()
})

/**
 * Opens the player's shell, and ends its start-up by reporting that the catalog isn't syncing any more. `where` can set
 * the section that was open last: "&section=3".
 */
async function openShell(device: keyof typeof screens, where = '') {
  // `where` is appended to the page's name as it is, so it has to begin with "&".
  const page = await openTestPage(`Shell${where}`, device)
  await page.call('catalogState', { isSyncing: false })
  // The focus moves some time after a key press, so this repeats the check until it holds or
  // `vi.waitFor` gives up.
  const focusComesTo = (label: string) => vi.waitFor(async () => expect(await page.focused()).toBe(label))
  return { ...page, focusComesTo }
}

describe('on the TV', () => {
  test('the page follows the focus along the tabs, and OK and Down enter it', async () => {
    const { window, press, focusComesTo, log } = await openShell('tv')
    await focusComesTo('tv_tab_0')
    // At the first tab, Left and Up have nowhere to go and must not lose the focus.
    await press('ArrowLeft', 'ArrowUp')
    await focusComesTo('tv_tab_0')
    expect(await log()).toEqual(['home built'])

    await window.keyboard.down('ArrowRight')
    // A second `down` without an `up` in between is what a held key sends. It must not move the
    // focus further: the three presses below lead from tab 1 to tab 4, and would end at tab 5 if
    // the repeat had counted.
    await window.keyboard.down('ArrowRight')
    await window.keyboard.up('ArrowRight')
    await focusComesTo('tv_tab_1')
    await press('ArrowRight', 'ArrowRight', 'ArrowRight')
    await focusComesTo('tv_tab_4')
    // Waits until the search is built, so that its start isn't in the log that is read after
    // entering it.
    await vi.waitFor(async () => expect(await window.locator('[data-focus=search_a]').count()).toBe(1))
    await log()
    await press('ArrowDown')
    await focusComesTo('search_a')
    expect(await log()).toEqual(['search entered'])
    // Back leads to tab 4. The first two presses of Right reach tab 6, and the third stays there
    // because it is the last.
    await press('Backspace', 'ArrowRight', 'ArrowRight', 'ArrowRight')
    await focusComesTo('tv_tab_6')
  })

  test('a section keeps its focus position until it is entered again', async () => {
    const { window, press, focusComesTo, log } = await openShell('tv')
    await press('ArrowRight', 'Enter')
    await focusComesTo('live_a')
    // Down moves from `live_a` to `live_b`, which is the position that has to survive the visit to
    // the films.
    await press('ArrowDown', 'Backspace')
    await focusComesTo('tv_tab_1')
    await press('ArrowRight')
    await focusComesTo('tv_tab_2')
    await window.locator('[data-focus=movies_a]').waitFor()
    await press('ArrowLeft', 'Enter')
    await focusComesTo('live_b')
    // The filter is needed because the other sections write to the same log. A single "live built"
    // shows that the section was hidden and shown again, not built twice.
    expect((await log()).filter(event => event.startsWith('live'))).toEqual([
      'live built',
      'live entered',
      'live hidden',
      'live shown',
      'live entered',
    ])
  })

  test('a section that is still loading gets the focus, and the keys pressed in the meantime', async () => {
    const { window, press, focusComesTo } = await openShell('tv')
    await window.getByRole('tab', { name: 'Cine' }).click()
    // Sent while the section may still be loading. It must be applied once the focus has reached
    // `movies_a`, which then moves on to `movies_b`.
    await press('ArrowDown')
    await focusComesTo('movies_b')
  })

  test('a section that is still loading also gets an OK right after the one that opened it', async () => {
    const { window, press, focusComesTo, log } = await openShell('tv')
    await press('ArrowRight', 'ArrowRight')
    await focusComesTo('tv_tab_2')
    // The first OK opens the section, the second one has to reach `movies_a`, and Down moves on to
    // `movies_b`. A lost second OK would leave "movies chosen" out of the log.
    for (const key of ['Enter', 'Enter', 'ArrowDown']) await window.keyboard.press(key)
    await focusComesTo('movies_b')
    expect(await log()).toContain('movies chosen')
  })

  test('a page on top can close and lead to a section that hasn’t been visited yet', async () => {
    const { call, focusComesTo } = await openShell('tv')
    await focusComesTo('tv_tab_0')
    await call('openPageAbove')
    await focusComesTo('above')
    // Closing the page would normally give the focus back to the tab it came from. Here it has to
    // go to the new section, which must be built first.
    await call('leaveFor', 'movies')
    await focusComesTo('movies_a')
  })

  test('an import covers everything until the viewer sends it to the background', async () => {
    const { window, call, press, focusComesTo } = await openShell('tv')
    await press('ArrowRight', 'ArrowDown')
    await focusComesTo('live_a')
    await call('importState', { isImporting: true, progress: 0.42 })
    await window.getByText('Importando tu lista…').waitFor()
    await focusComesTo('Continuar en segundo plano')
    // Up has no effect on the covering page, and Back sends the import to the background. The
    // focus returns to where it was although the import goes on.
    await press('ArrowUp', 'Backspace')
    await focusComesTo('live_a')
    await call('importState', { isImporting: false })
    // Sending an import to the background applies to that one. The next import covers the screen
    // again.
    await call('importState', { isImporting: true })
    await focusComesTo('Continuar en segundo plano')
    await call('importState', { isImporting: false })
    await focusComesTo('live_a')
  })

  test('Up and Back lead to the tabs, where Back asks to leave, and a section can have one Back ignored', async () => {
    const { window, press, focused, focusComesTo } = await openShell('tv')
    await press('ArrowDown')
    await focusComesTo('home_a')
    await press('ArrowDown', 'ArrowUp')
    expect(await focused()).toBe('home_a')
    await press('ArrowUp')
    await focusComesTo('tv_tab_0')
    await press('ArrowDown')
    await focusComesTo('home_a')
    // OK on `home_b` makes the section ignore the next Back, so the focus is still there after
    // Backspace. The following Back, here as Escape, leads to the tabs.
    await press('ArrowDown', 'Enter', 'Backspace')
    await focusComesTo('home_b')
    await press('Escape')
    await focusComesTo('tv_tab_0')
    await press('Backspace')
    const question = window.getByRole('dialog')
    await question.getByText('¿Salir de la aplicación?').waitFor()
    // The focus starts on the button for cancelling, so pressing OK by accident doesn't leave the
    // app.
    await focusComesTo('dialog_Cancelar')
    await press('Enter')
    await question.waitFor({ state: 'detached' })
    await focusComesTo('tv_tab_0')
  })
})

describe('on phone and tablet', () => {
  test('the last section opens again, and only visited sections are built', async () => {
    const { window, log } = await openShell('phone', '&section=3')
    await window.locator('[data-focus=series_a]').waitFor()
    const pill = window.getByText('Buscar películas, series, canales…')
    await pill.click()
    await window.locator('[data-focus=discover_a]').waitFor()
    await pill.waitFor({ state: 'hidden' })
    // Nothing from the home section is in the log, because it was never visited. The last entry is
    // the stored index of the new section.
    expect(await log(5)).toEqual([
      'series built',
      'series hidden',
      'discover built',
      // On phones and tablets, `onEntered` is only called when the user opens the search. The real section then moves
      // the focus to its search field.
      'discover entered',
      '{"lastMainShellTabIndex":4}',
    ])
  })

  test('arrow keys wrap around the rail, and enter it at the current section', async () => {
    const { window, press, focusComesTo } = await openShell('tablet', '&section=2')
    await window.locator('[data-focus=movies_a]').focus()
    await press('ArrowLeft')
    await focusComesTo('side_rail_item_2')
    // The rail has the items 0 to 5. From 2, three presses of Up lead to 1, 0 and, around the end,
    // to 5.
    await press('ArrowUp', 'ArrowUp', 'ArrowUp', 'Enter')
    await focusComesTo('side_rail_item_5')
    await window.locator('[data-focus=settings_a]').waitFor()
    await press('ArrowDown')
    await focusComesTo('side_rail_item_0')
  })

  test('a failed list first suggests checking the connection, then offers to continue without it', async () => {
    const { window, call, log } = await openShell('phone', '&section=1')
    const failure = window.getByRole('alert')
    await call('catalogState', { activeProvider: { id: 1, name: 'Casa' } })
    // The failure belongs to list 2 while list 1 is active, so it must not be reported.
    await call('importState', { providerId: 2, error: 'Otra lista no responde' })
    // There is no event to wait for when nothing should happen, hence the fixed pause.
    await window.waitForTimeout(100)
    expect(await failure.count()).toBe(0)
    await call('importState', { providerId: 1, error: 'Tu cuenta ha caducado.', problem: 'expired' })
    await failure.getByText('No se pudo cargar la lista').waitFor()
    await failure.getByText('Tu cuenta ha caducado.').waitFor()
    // The same list fails again, now without a response. This leads to the advice about the
    // connection instead of the server's own message.
    await call('importState', { error: 'Sin respuesta', problem: 'timeout' })
    await failure.getByText('Sin conexión al servidor').waitFor()
    await log()
    await failure.getByRole('button', { name: 'Reintentar' }).click()
    expect(await log()).toEqual(['import of Casa'])
    await call('importState', { isImporting: true })
    await failure.waitFor({ state: 'detached' })
    // The retry ends with the earlier error still set, so it counts as a second failure. The
    // advice changes, and the viewer can go on without the list.
    await call('importState', { isImporting: false })
    await failure.getByText('Posible restricción de red').waitFor()
    await failure.getByText('Explorar sin lista').click()
    await failure.waitFor({ state: 'detached' })
    await window.locator('[data-focus=home_a]').waitFor()

    // Dismissing the earlier failure must not hide a new one.
    await call('importState', { providerId: 1, error: 'Sin respuesta', problem: 'timeout' })
    await failure.getByLabel('Cerrar').click()
    await failure.waitFor({ state: 'detached' })
  })
})

test('keeps the section when the window is resized from one shell to the other', async () => {
  const { window, focusComesTo } = await openShell('tablet', '&section=3')
  await window.locator('[data-focus=series_a]').waitFor()
  // At this size the TV's shell takes over. Section 3 has to become tab 3, with the focus on it.
  await window.setViewportSize({ width: 1280, height: 800 })
  await focusComesTo('tv_tab_3')
  await window.locator('[data-focus=series_a]').waitFor()
  await window.keyboard.press('ArrowRight')
  await focusComesTo('tv_tab_4')
  // Back to the other shell, now with section 4, to show that a change made on the TV's tabs is
  // kept too.
  await window.setViewportSize({ width: 600, height: 900 })
  await window.locator('[data-focus=discover_a]').waitFor()
  expect(await window.locator('[aria-current=true]').innerText()).toBe('DESCUBRIR')
})

test('notifies the screens once when the user returns to the window', async () => {
  const { window, log } = await openShell('tablet')
  await log()
  const inUse = (focused: boolean, ...events: string[]) =>
    window.evaluate(
      ([focused, events]) => {
        // Events created by script don't change the real focus, so the answer of `hasFocus` is
        // replaced to match them.
        document.hasFocus = () => focused
        for (const event of events) dispatchEvent(new Event(event))
      },
      [focused, events] as const,
    )
  await inUse(false, 'blur')
  expect(await log()).toEqual([])
  // Two focus events in a row stand for one return, and must give one notice.
  await inUse(true, 'focus', 'focus')
  expect(await log()).toEqual(['the user is back'])
})

/*
 * Tests the list manager, the dialog for editing a list and the sheet for switching lists on
 * separate test pages, whose imports end only when a test says so. One helper opens a page and
 * bundles the window with the remote's functions, a log of what the page reported and a way to
 * call into it. The first group works with keys alone, and the later tests mostly with taps on a
 * phone or tablet. Opened windows are left to the clean-up at the end.
 */
import type { Locator } from 'playwright-core'
import { afterAll, describe, expect, test } from 'vitest'
import { closeTestPages, openTestPage } from './pages/open'
import { closeBrowser, type screens } from './player'
import { closedHasGone, hasComeToRest, remoteOf } from './remoteControl'

afterAll(async () => {
  await closeBrowser()
  await closeTestPages()
})

/**
 * The page's name may carry parameters, as in `Manager&lists=0`, which opens the manager without
 * lists. The device is a TV unless a test names another.
 */
async function open(page: string, device: keyof typeof screens = 'tv') {
  const { window, call, log } = await openTestPage(page, device)
  const sees = (text: string) => window.getByText(text).first().waitFor()
  return { window, call, log, sees, ...remoteOf(window) }
}

/** Checks that a pasted address replaces the current one, or only the part that is selected. */
async function pasteAddresses(field: Locator) {
  await field.fill('http://casa.example')
  for (const key of ['Control+A', 'Control+C', 'End', 'Control+V']) await field.press(key)
  expect(await field.inputValue()).toBe('http://casa.example')

  await field.fill('http://vieja.example/b.m3u')
  // Selects the first 20 characters, so that `/b.m3u` stays outside the selection. The clipboard
  // still holds the address copied above, which must replace the selected part and nothing else.
  await field.evaluate((field: HTMLInputElement) => field.setSelectionRange(0, 'http://vieja.example'.length))
  await field.press('Control+V')
  expect(await field.inputValue()).toBe('http://casa.example/b.m3u')
}

describe('with the remote', () => {
  test('lists expand, show their options and can be deleted, and Back collapses them before it leaves', async () => {
    const { window, press, focusComesTo, go, sees } = await open('Manager')
    await focusComesTo('auth_add_list')
    await go('ArrowDown', 'auth_playlists_toggle')
    await go('Enter', 'auth_provider_0')
    await hasComeToRest(window)
    await go('ArrowDown', 'auth_provider_1')
    await go('ArrowRight', 'auth_provider_1_more')
    await go('ArrowDown', 'auth_provider_2_more', 'auth_list_explore')
    await go('ArrowUp', 'auth_provider_2')
    // Back only collapses the lists and returns to their toggle, so the next Enter can expand them
    // again.
    await go('Backspace', 'auth_playlists_toggle')

    await go('Enter', 'auth_provider_0')
    await hasComeToRest(window)
    await go('ContextMenu', 'option_Editar')
    await go('ArrowDown', 'option_Eliminar')
    await go('Enter', 'dialog_Eliminar')
    await press('Enter')
    await sees('Mis listas (2)')
    await focusComesTo('auth_add_list')
    // count() doesn't wait, so this comes after the waits for the new number of lists and for the
    // focus.
    expect(await window.getByText('Casa de Vera').count()).toBe(0)
  })

  test('editing a list without the commitment asks for it, and the import returns to the lists', async () => {
    const { window, press, focusComesTo, go, write, sees, call, log } = await open('Manager')
    await focusComesTo('auth_add_list')
    await go('ArrowDown', 'auth_playlists_toggle')
    await go('Enter', 'auth_provider_0')
    await hasComeToRest(window)
    await go('ArrowDown', 'auth_provider_1')
    await go('ContextMenu', 'option_Editar')
    await go('Enter', 'Nombre de la lista')
    await go('ArrowUp', 'auth_form_back')
    await go('ArrowDown', 'Nombre de la lista', 'auth_segment_m3u', 'URL de la lista M3U')
    // Enter on the address opens a separate text entry, which is where the paste is tried. Escape
    // then leads back to the field in the form.
    await go('Enter', 'text_entry')
    await pasteAddresses(window.getByRole('textbox'))
    await go('Escape', 'URL de la lista M3U')
    await go('ArrowDown', 'auth_disclaimer_check')
    // Polled, because the form may still be scrolling to the focused check box.
    await expect
      .poll(() => window.locator('[data-focus=auth_disclaimer_check]').evaluate(isInSight))
      .toBe(true)
    await go('Enter', 'auth_form_save')
    // On the way back up, the focus goes from the buttons straight to the address, without a stop
    // at the check box.
    await go('ArrowUp', 'auth_form_explore', 'URL de la lista M3U')
    await go('Backspace', 'auth_provider_1')
    // The form was left without saving, so nothing may have been reported.
    expect(await log()).toEqual([])

    await go('ArrowUp', 'auth_provider_0')
    await go('ContextMenu', 'option_Editar')
    await go('Enter', 'Nombre de la lista')
    await write('Casa de Leo')
    // This list's form has no check box on the way down: the address is followed directly by the
    // two buttons.
    await go('ArrowDown', 'auth_segment_m3u', 'URL de la lista M3U', 'auth_form_explore', 'auth_form_save')
    await press('Enter')
    await sees('Descargando…')
    // `true` lets the import succeed. Until this call it stays under way, which gives the test
    // time to see the download message.
    await call('endImport', true)
    await focusComesTo('auth_add_list')
    await sees('Mis listas (3) · Casa de Leo')
  })

  test('the dialog for a list moves from field to field, and only saves if all are filled in', async () => {
    const { window, press, focusComesTo, go, sees, log } = await open('WaysToLists')
    const openDialog = async () => {
      await window.locator('[data-focus=edit]').focus()
      await press('Enter')
      await focusComesTo('ep_name')
    }
    await openDialog()
    await window.keyboard.type(' y Leo')
    await press('Escape')
    await focusComesTo('edit')
    // One Escape leaves the dialog although the name was changed, and the log shows no save.
    expect(await log()).toEqual(['left'])

    await openDialog()
    const address = window.getByLabel('URL')
    await pasteAddresses(address)
    // A single space must count as not filled in, so a comparison with the empty string wouldn't
    // be enough.
    await address.fill(' ')
    await go('Enter', 'ep_save')
    await press('Enter')
    await sees('Completa todos los campos obligatorios.')
    await address.fill('casa.example/a.m3u')
    await go('Enter', 'ep_save')
    await press('Enter')
    await focusComesTo('edit')
    expect((await log()).at(-1)).toBe('saved')
  })

  test('in the dialog for a list from an account, Down and Up lead from field to field', async () => {
    const { window, go } = await open('WaysToLists')
    await window.locator('[data-focus=edit_account]').focus()
    await go('Enter', 'ep_name')
    // Closes the on-screen keyboard.
    await go('Escape', 'ep_name')
    await go('ArrowDown', 'ep_url', 'ep_user', 'ep_pass', 'dialog_Cancelar')
    await go('ArrowRight', 'ep_save')
    await go('ArrowUp', 'ep_pass', 'ep_user')
  })
})

test('the sheet switches lists once it has closed, and only leads to the manager during an import', async () => {
  const { window, sees, call, log } = await open('WaysToLists', 'tablet')
  const pill = window.locator('[data-focus=active_list]')
  const sheet = window.getByRole('dialog')
  await pill.tap()
  await sheet.getByText('Casa de Vera').tap()
  await sheet.waitFor({ state: 'detached' })
  await pill.tap()
  await sheet.getByText('Lista del pueblo').tap()
  // The earlier tap on Casa de Vera closed the sheet but left no import in the log. Only the
  // second choice did.
  expect(await log(1)).toEqual(['import of Lista del pueblo'])
  await sheet.waitFor({ state: 'detached' })

  await pill.tap()
  // With `trial`, Playwright checks that the button could be tapped but doesn't tap it. With
  // `force`, the next line skips those checks and taps the reload row even if it is disabled.
  await sheet.getByText('Añadir proveedor').tap({ trial: true })
  await sheet.getByText('Recargando lista…').tap({ force: true })
  await call('endImport', true)
  await sheet.getByText('Recargar lista activa').waitFor()
  // The forced tap on the reload row must not have started another import.
  expect(await log()).toEqual([])
  expect(await pill.innerText()).toBe('Lista del pueblo')
  await sheet.getByText('Añadir proveedor').tap()
  await sees('Mis listas (3) · Lista del pueblo')
  await window.getByLabel('Volver').tap()
  await pill.waitFor()
})

test('keys and taps choose between M3U and Xtream, and a tap leaves the form in place', async () => {
  const { window, press, go } = await open('Manager&lists=0', 'tablet')
  const xtream = window.getByRole('radio', { name: 'Xtream' })
  // Measured before the tap, so that any scrolling caused by choosing Xtream shows up as a
  // different position.
  const place = await xtream.boundingBox()
  await xtream.tap()
  await window.getByLabel('Usuario').waitFor()
  // The form would take 220 ms to scroll.
  await window.waitForTimeout(300)
  expect(await xtream.boundingBox()).toEqual(place)

  // The arrow only moves the focus here. The choice is made with Space or Enter, and the field
  // that appears shows which form is open.
  await go('ArrowLeft', 'source_m3u')
  await press('Space')
  await window.getByLabel('URL de la lista M3U').waitFor()
  await go('ArrowRight', 'source_xtream')
  await press('Enter')
  await window.getByLabel('Usuario').waitFor()
})

test('without a list, the sheet leads to adding the first one', async () => {
  const { window, sees } = await open('WaysToLists&lists=0', 'phone')
  const pill = window.locator('[data-focus=active_list]')
  await pill.tap()
  await window.getByText('Añadir proveedor').tap()
  await sees('Configura tu proveedor IPTV')
  await closedHasGone(window)
  await window.getByLabel('Volver').tap()
  await pill.waitFor()
})

test('a page opened to choose a list closes once the list is there, or if it may arrive later', async () => {
  const { window, sees, call } = await open('WaysToLists', 'phone')
  const openManager = async () => {
    await window.locator('[data-focus=active_list]').tap()
    await window.getByText('Añadir proveedor').tap()
    await window.getByText('Mis listas (3)').tap()
    await closedHasGone(window)
  }
  const manager = window.getByText('Listas cifradas localmente')
  await openManager()
  await window.getByText('Lista del pueblo').tap()
  await sees('Descargando…')
  // `false` makes the import fail. The page then has to stay open with the error, and the same
  // list can be tapped again.
  await call('endImport', false)
  await sees('El servidor no responde.')
  await window.getByText('Lista del pueblo').tap()
  await sees('Descargando…')
  await call('endImport', true)
  await manager.waitFor({ state: 'detached' })

  await openManager()
  await window.getByText('Casa de Vera').first().tap()
  // The second way out: this import is never ended by the test, so the manager must close while it
  // is still under way.
  await window.getByText('Continuar en segundo plano').tap()
  await manager.waitFor({ state: 'detached' })
})

function isInSight(element: Element) {
  // Playwright sends this function's source to the page, so it can use only its argument and the
  // browser's globals. Only the vertical edges count: in a window 720 px high, an element from 700
  // to 730 is not in sight.
  const { top, bottom } = element.getBoundingClientRect()
  return top >= 0 && bottom <= innerHeight
}

/*
 * Walks through the search of the TV player with the remote, against a test world with a large
 * library. The tests share one player and one browser page, set up once, so what one test leaves
 * on the page is there for the next. The second and third therefore reload it and wait for the
 * first tab. Within the search, the browser's focus stays on a whole screen while attributes mark
 * the chosen item, so the tests check both: labels for the screen, marks for the item in it.
 */
import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { readUserPreferences, userPreferencesKey, withPersonalList } from '../src/core/userPreferences'
import { closeBrowser, openWindow } from './player'
import { remoteOf } from './remoteControl'
import { startForViewer } from './viewer'
import { startWorld } from './world'

const favoriteGroup = 'ES | Películas Acción'

let world: Awaited<ReturnType<typeof startWorld>>
let player: Awaited<ReturnType<typeof startForViewer>>
let page: Page

beforeAll(async () => {
  world = await startWorld({ large: { channels: 640, films: 25_600, shows: 640 } })
  player = await startForViewer(world.large.account, {
    device: 'tv',
    // Stores the favourite group for this provider, since the tests below look for the results of
    // this very group.
    async before({ platform }, providerId) {
      const preferences = withPersonalList(readUserPreferences({}), 'moviesFavoriteGroups', providerId, [
        favoriteGroup,
      ])
      await platform.preferences.set(userPreferencesKey, JSON.stringify(preferences))
      await platform.preferences.set('telvane.dev_reset_personal_library_state_once.v1', true)
    },
  })
  page = await openWindow(player.address, 'tv')
}, 240_000)

afterAll(async () => {
  await closeBrowser()
  await player.stop()
  await world.close()
})

test('the remote reaches suggestions, a typed search and a whole group, and returns to the same place', async () => {
  const { press, go, focusComesTo } = remoteOf(page)
  const chosen = (text: string | RegExp) => page.locator('[data-selected]', { hasText: text }).waitFor()
  await focusComesTo('tv_tab_0')
  await go('ArrowRight', 'tv_tab_1', 'tv_tab_2', 'tv_tab_3', 'tv_tab_4')
  await go('ArrowDown', 'tv_search_mic')
  // The suggestions must have been rendered, or Down would find nothing to go to.
  await page.locator('[data-focus=tv_search_screen] [role=button]').first().waitFor()
  await go('ArrowDown', 'tv_search_screen')
  await go('ArrowUp', 'tv_search_mic')
  await go('ArrowRight', 'tv_search_query', 'tv_search_voice_tab', 'tv_search_keyboard_tab')
  await go('Enter', 'tv_search_screen')

  const key = (label: string) => page.locator('[data-focused]', { hasText: label }).waitFor()
  // Spells FARO from Q on a QWERTY layout: three right and one down is F, three left is A, one up
  // and three right is R, and five more right is O.
  await press('ArrowRight', 'ArrowRight', 'ArrowRight', 'ArrowDown')
  await key('F')
  await press('Enter', ...Array(3).fill('ArrowLeft'), 'Enter')
  await press('ArrowUp', ...Array(3).fill('ArrowRight'), 'Enter')
  await press(...Array(5).fill('ArrowRight'), 'Enter')
  await page.getByText('FARO', { exact: true }).waitFor()
  await press('ArrowDown', 'ArrowDown', 'ArrowDown', 'ArrowLeft')
  await key('BUSCAR')
  await press('Enter')

  await chosen(/Documentales/)
  await press('ArrowRight')
  await chosen(favoriteGroup)
  await press('ArrowDown', 'ArrowDown', 'ArrowDown', 'ArrowDown')
  await chosen(`más en ${favoriteGroup}`)
  await go('Enter', 'tv_all_results_screen')
  // Gives the position of the marked tile among those with a picture, counted from zero, or -1
  // while none is marked.
  const focusedTile = () =>
    page
      .locator('[data-focus=tv_all_results_screen] [role=button]:has(img)')
      .evaluateAll(tiles => tiles.findIndex(tile => 'focused' in (tile as HTMLElement).dataset))
  // Holds the key until the focus reaches the end of the row.
  for (let i = 0; i < 7; i++) await page.keyboard.down('ArrowRight')
  // Repeated downs without a release act as one held key. The seven of them must stop at index 4
  // and not run on into another row.
  await page.keyboard.up('ArrowRight')
  await expect.poll(focusedTile).toBe(4)
  await go('Enter', 'TvPlayerRoot')
  // The first Back may only hide the controls.
  const leavePlayer = async () => {
    // Looks before pressing, so Escape is sent only while the player has the focus. The poll ends
    // with the first round that finds it gone, and no surplus Escape closes the results
    // underneath.
    const isPlaying = await page.locator('[data-focus=TvPlayerRoot]:focus').count()
    if (isPlaying) await press('Escape')
    return isPlaying
  }
  await expect.poll(leavePlayer, { interval: 800 }).toBe(0)
  await focusComesTo('tv_all_results_screen')
  // The same tile as before the film was opened, not the first one.
  expect(await focusedTile()).toBe(4)
  await go('Escape', 'tv_search_screen')
  await chosen(`más en ${favoriteGroup}`)

  await press('ArrowRight', 'ArrowDown')
  await chosen(/El faro/)
  await press('Enter')
  // The details open as a further layer above the search, and a single Escape has to bring back
  // the same result.
  await expect.poll(() => page.locator('[data-layer]').count()).toBeGreaterThan(1)
  await press('Escape')
  await focusComesTo('tv_search_screen')
  await chosen(/El faro/)
  await go('Escape', 'tv_search_query')
  await go('Escape', 'tv_tab_4')
})

test('typing where there is no text field starts a search', async () => {
  const { go, focusComesTo } = remoteOf(page)
  const isLookedFor = async (phrase: string) => {
    await focusComesTo('tv_search_query')
    await page.locator('[data-focus=tv_search_query]', { hasText: phrase }).waitFor()
  }
  // Typing starts a search even if the search section hasn't been opened since the page was loaded.
  await page.reload()
  await focusComesTo('tv_tab_0')
  await page.keyboard.type('faro')
  await isLookedFor('faro')
  // Back leads to the tab of the search, although the typing began on the first tab.
  await go('Escape', 'tv_tab_4')
  await go('ArrowRight', 'tv_tab_5')
  await page.keyboard.type('luz')
  await isLookedFor('luz')
})

test('the posters of a large group keep apart, and the remote leads down to the last row', async () => {
  const { press, go, focusComesTo } = remoteOf(page)
  await page.reload()
  await focusComesTo('tv_tab_0')
  await page.keyboard.type('acción')
  await focusComesTo('tv_search_query')
  await press('Enter')
  await page.getByText(`17 más en ${favoriteGroup}`).waitFor()
  await press(...Array(5).fill('ArrowDown'))
  await page.locator('[data-selected]', { hasText: '17 más' }).waitFor()
  await go('Enter', 'tv_all_results_screen')
  // Each Down moves one row of six tiles, from index 0 over 6 and 12 to 18.
  await press('ArrowDown', 'ArrowDown', 'ArrowDown')
  const tiles = page.locator('[data-focus=tv_all_results_screen] [role=button]:has(img)')
  // The tile must be marked and also lie within the height of the window, so this fails if the
  // focus moves on without the list scrolling along.
  const isInSight = () =>
    tiles.nth(18).evaluate(tile => {
      const { top, bottom } = tile.getBoundingClientRect()
      return 'focused' in tile.dataset && top > 0 && bottom <= innerHeight
    })
  await expect.poll(isInSight).toBe(true)
  // Tile 12 is directly above tile 18. Its lower edge has to end before the other's upper edge, so
  // posters that overlap or touch fail the test.
  const [above, last] = [await tiles.nth(12).boundingBox(), await tiles.nth(18).boundingBox()]
  expect(above!.y + above!.height).toBeLessThan(last!.y)
})

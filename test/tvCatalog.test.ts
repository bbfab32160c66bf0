/*
 * Drives the TV catalogue with simulated remote keys in a real browser window and checks where the
 * focus lands and which items are visible. A local world answers the requests and records them,
 * and the player is started once with a viewer account, a watch record, a PIN and parental control
 * already stored. The tests share that world, player and window, so what one test plays, marks or
 * removes is still there for the next. Their order therefore matters, above all where stream
 * requests are counted or the last chosen group is expected after a reload.
 */
import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { userPreferencesKey } from '../src/core/userPreferences'
import { closeBrowser, openWindow } from './player'
import { hasComeToRest, remoteOf } from './remoteControl'
import { startForViewer } from './viewer'
import { startWorld } from './world'
import { madeStreams } from './world/madeStreams'

/** Long enough for a busy machine. */
const patience = { timeout: 25_000 }

let world: Awaited<ReturnType<typeof startWorld>>
let player: Awaited<ReturnType<typeof startForViewer>>
let page: Page
let remote: ReturnType<typeof remoteOf>

beforeAll(async () => {
  // The streams of Candil Cine and Alba.
  await madeStreams('live/1005.ts', 'live/1015.ts')
  world = await startWorld()
  player = await startForViewer(world.account, {
    device: 'tv',
    env: world.environment,
    // Fills the storage before the first window opens. The watch record gives the "recent" mode
    // exactly one channel to show, and the PIN together with the parental control preference makes
    // the adult channel ask before it plays.
    async before({ data, platform }, providerId) {
      // Runs the one-off reset now, because the first start would otherwise run it and delete the record below.
      await data.clearPersonalLibraryRecords(false)
      const channels = await data.findStreamsPage({ providerId, type: 'live', limit: 100 })
      // The stored address of the channel serves as its stream id, so the record has to be built
      // from the catalogue entry and not from a number written here.
      const { type, name, url: streamId } = channels.find(({ name }) => name === 'Candil Cine')!
      await data.saveWatchProgress({ providerId, streamId, type, name, position: 5, duration: 0 })
      await platform.parentalPin.set('2580')
      await platform.preferences.set(userPreferencesKey, JSON.stringify({ parentalControlEnabled: true }))
    },
  })
  page = await openWindow(player.address, 'tv')
  remote = remoteOf(page)
}, 240_000)

afterAll(async () => {
  await closeBrowser()
  await player.stop()
  await world.close()
})

/**
 * Matches the grids of channels, films and series alike, because the focus names of their items
 * all contain "_grid_". Hidden grids stay out of the result through ":visible".
 */
const cells = () => page.locator('[data-index] [data-focus*=_grid_]:visible')
/** Names of the visible items, without the time that recently watched channels show above their name. */
const cellNames = async () => (await cells().allInnerTexts()).map(text => text.split('\n').at(-1))
const hint = (text: string) => page.getByText(text).waitFor(patience)
const preview = (phase: string) => page.locator(`[data-preview=${phase}]`)
/**
 * The list grows over the whole file and is not reset between tests. A test can expect an absolute
 * count only if no earlier one has opened a channel; otherwise it has to compare with a count
 * taken beforehand.
 */
const streams = () => world.requests.filter(({ address }) => address.startsWith('/live/'))

const tab = (number: number) => page.locator(`[data-focus=tv_tab_${number}]`)

/** Opens a group of channels and waits until its first channel has the focus. */
async function openGroup(name: string) {
  // The "all" mode is chosen first, so that the group list is in a known state whatever mode the
  // previous test left behind.
  await tab(1).click()
  await page.locator('[data-focus=tv_live_mode_all]').click(patience)
  await page.getByText(name, { exact: true }).first().click(patience)
  await remote.focusComesTo('tv_live_grid_0')
}

/**
 * Leaves the focus on a group nine steps below the first one: the loop counts from 1 to 9 and
 * presses Down each time. The final poll proves that the right group was reached, since the adult
 * channel must then be the only item. If the groups of the test world change, this number has to
 * follow.
 */
async function selectAdultGroup() {
  await openGroup('ES | Cine y series')
  await remote.go('Escape', 'tv_live_cat_0')
  for (let group = 1; group < 10; group++) await remote.press('ArrowDown')
  await expect.poll(cellNames).toEqual(['Medianoche 18+'])
}

/** Presses Back until the player closes: the first press may only hide its controls. */
async function leavePlayer() {
  const picture = page.locator('[data-focus^=page_] video')
  // Counts the video anew before each press, so Back is not pressed once more after the player has
  // gone. Such an extra press would move the focus out of the grid.
  while (await picture.count()) {
    await page.keyboard.press('Backspace')
    // Gives the player time to disappear before the next count. Without this pause the closing
    // video could still be counted and cause a press too many.
    await page.waitForTimeout(700)
  }
}

test('the remote moves from the tabs to the groups and the channels, and back to all channels', async () => {
  const { go, press, focusComesTo } = remote
  await focusComesTo('tv_tab_0')
  await go('ArrowRight', 'tv_tab_1')
  await cells().first().waitFor(patience)
  // Kept as the unfiltered state: it is compared below, once after merely entering the groups and
  // once after returning to all channels.
  const everything = await cellNames()
  await go('ArrowDown', 'tv_live_mode_all')
  await hint('↓Ir al grid')
  await go('ArrowDown', 'tv_live_grid_0')
  await go('ArrowLeft', 'tv_live_cat_0')
  await hint('↑↓Cambiar grupo')
  // Moving the focus to the groups doesn't filter the channels yet. Moving it on to another group does, without OK.
  await page.waitForTimeout(300)
  // Checked once and without polling, after the pause above, because a poll would succeed at once
  // and miss a filter that is applied a little late.
  expect(await cellNames()).toEqual(everything)
  await go('ArrowDown', 'tv_live_cat_1')
  await go('ArrowUp', 'tv_live_cat_0')
  // Polls because the filter follows the focus with some delay. Down and Up together end on the
  // first group again, but now as a group that the viewer has moved to.
  await expect.poll(cellNames).toEqual(['Candil Cine', 'Telón'])
  await go('ArrowRight', 'tv_live_grid_0', 'tv_live_grid_1')
  // Right doesn't move the focus any further: this is the last channel, and its row is short.
  await go('ArrowRight', 'tv_live_grid_1')
  await go('Escape', 'tv_live_cat_0')
  await go('ArrowLeft', 'tv_live_mode_all')
  await go('Enter', 'tv_live_grid_0')
  await expect.poll(cellNames).toEqual(everything)
  await go('ArrowUp', 'tv_live_mode_all')
  await go('Enter', 'tv_live_cat_0')
  // These keys are sent without waiting for the focus in between. When the focus arrives in the
  // grid, the names are read without a poll, so the channels of the group must already be there by
  // then.
  await press('ArrowDown', 'ArrowUp', 'ArrowRight')
  await focusComesTo('tv_live_grid_0')
  expect(await cellNames()).toEqual(['Candil Cine', 'Telón'])
})

test('OK plays a channel beside the grid, and OK again in the player, with the same stream', async () => {
  const { press, focusComesTo, go } = remote
  await openGroup('ES | Cine y series')
  await press('Enter')
  await hint('OK → Pantalla completa')
  await preview('playing').waitFor(patience)
  // Exactly one request so far in this file, which also means that moving through the grid in the
  // test before has not opened any channel. After going to full screen the number must still be 1.
  expect(streams()).toHaveLength(1)
  await press('Enter')
  await page.locator('[data-focus^=page_] video').waitFor(patience)
  await page.locator('[data-preview]').waitFor({ state: 'detached' })
  // The player takes over the stream that is already playing.
  expect(streams()).toHaveLength(1)
  await leavePlayer()
  await focusComesTo('tv_live_grid_0')

  await press('Enter')
  await preview('playing').waitFor(patience)
  // Moving to another channel has to end the preview, not start one for the newly focused channel.
  await go('ArrowRight', 'tv_live_grid_1')
  await preview('playing').waitFor({ state: 'detached' })
})

test('everything can also be reached by touch and mouse, and a click on another channel plays it', async () => {
  const tap = (name: string) => page.getByText(name, { exact: true }).first().click()
  await tab(1).click()
  await tap('Favoritos')
  await page.getByText('No tienes canales favoritos').waitFor()
  await tap('Todos')
  await tap('Alba')
  await preview('playing').waitFor(patience)
  await tap('ES | Cine y series')
  await remote.focusComesTo('tv_live_grid_0')
  expect(await cellNames()).toHaveLength(2)

  // This is a different group from the one being shown, so the last check of the test can prove
  // that marking a favourite doesn't change the filter.
  const group = page.locator('[data-focus^=tv_live_cat_]', { hasText: 'ES | Noticias' })
  for (const isFavorite of [true, false]) {
    await group.getByLabel('Favorito').click()
    // The group element itself must carry the attribute, so the count is 1 after the first click
    // and 0 after the second. The second click also leaves the group unmarked for later tests.
    await expect.poll(() => group.and(page.locator('[data-favorite]')).count()).toBe(Number(isFavorite))
  }
  expect(await cellNames()).toHaveLength(2)
})

test('an adult channel asks for the PIN before its preview', async () => {
  const { press, focusComesTo, go } = remote
  await selectAdultGroup()
  // Earlier tests have already opened channels, so the check at the end compares with this number
  // instead of zero.
  const opened = streams().length
  await go('ArrowRight', 'tv_live_grid_0')
  await press('Enter')
  await page.getByPlaceholder('••••').waitFor()
  await press('Escape')
  await focusComesTo('tv_live_grid_0')
  // A preview that wrongly starts after the PIN dialog has been closed would need a moment to
  // appear, so the check must not come immediately.
  await page.waitForTimeout(500)
  expect([await page.locator('[data-preview]').count(), streams().length]).toEqual([0, opened])
})

test('holding OK removes a recently watched channel, and the focus moves to the modes if none are left', async () => {
  const { go, focusComesTo } = remote
  await openGroup('ES | Cine y series')
  await go('ArrowUp', 'tv_live_mode_all')
  await go('ArrowRight', 'tv_live_mode_my', 'tv_live_mode_fav', 'tv_live_mode_recent')
  await go('ArrowDown', 'tv_live_grid_0')
  // Only the channel of the stored record is listed. Alba was merely previewed in an earlier test
  // and doesn't count as watched.
  expect(await cellNames()).toHaveLength(1)
  await remote.holdOk()
  await page.getByText('«Candil Cine» se quitará de Continuar y Recientes.').waitFor()
  await remote.press('Enter')
  await focusComesTo('tv_live_mode_recent')
  await page.getByText('Aún no has visto ningún canal').waitFor()
})

test('a search covers everything, shows each title once, and returns to the grid when cleared', async () => {
  const { press, focusComesTo, go } = remote
  await tab(2).focus()
  await go('ArrowDown', 'tv_movies_mode_all')
  // Starts from the "all" button, so the focus must be there before each call. The walk passes
  // through the other modes without pressing OK on them.
  const goToSearch = () =>
    go('ArrowRight', 'tv_movies_mode_my', 'tv_movies_mode_fav', 'tv_movies_mode_recent', 'tv_movies_search')
  await goToSearch()
  const search = async (text: string) => {
    await press('Enter')
    await page.getByRole('dialog', { name: 'Buscar película' }).waitFor()
    // The test browser has no microphone, which the dialog reports after a moment.
    await page.getByText('Voz no disponible').waitFor()
    await page.keyboard.type(text)
    await focusComesTo('tsi_kb')
    // After typing, the focus is on another element of the dialog, so it is put back on the field
    // before OK submits the text.
    await page.locator('[data-focus=tsi_field]').focus()
    await press('Enter')
  }
  await search('artica')
  await focusComesTo('tv_mv_grid_0')
  await page.getByText('«artica»').waitFor()
  // One tile although the details beside it list four versions: copies of the same film are merged
  // in the results.
  expect(await cellNames()).toHaveLength(1)
  await page.getByText('VERSIONES (4)').waitFor()

  // Moving up to the mode buttons and on to the search button keeps the current search.
  await go('ArrowUp', 'tv_movies_mode_all')
  await goToSearch()
  await page.getByText('«artica»').waitFor()
  await press('Enter')
  await page.getByText('Quitar filtro de búsqueda').click()
  await focusComesTo('tv_mv_grid_0')
  expect((await cellNames()).length).toBeGreaterThan(1)
})

test('OK on a film leads to its details, and OK again to its page', async () => {
  const { press, focusComesTo, go } = remote
  await tab(2).focus()
  await go('ArrowDown', 'tv_movies_mode_all')
  await go('Enter', 'tv_mv_cat_0')
  await go('ArrowDown', 'tv_mv_cat_1')
  await go('ArrowUp', 'tv_mv_cat_0')
  await go('ArrowRight', 'tv_mv_grid_0', 'tv_mv_grid_1')
  await page.getByText('★ 7.8 / 10').waitFor()
  await go('Enter', 'tv_preview_play')
  const nextOk = page.getByText('OK·OK → Detalles')
  // The hint belongs to a film that is focused in the grid, so it must be absent while the focus
  // is on the buttons beside it. Going back to the grid brings it up.
  expect(await nextOk.count()).toBe(0)
  await go('ArrowLeft', 'tv_preview_details', 'tv_mv_grid_1')
  await nextOk.waitFor()
  await remote.holdOk()
  await page.getByLabel('Quitar favorito').waitFor()
  await press('ContextMenu')
  await focusComesTo('option_Ver película')
  await page.getByText('Quitar de Mis Películas').waitFor()
  await press('Backspace')
  await focusComesTo('tv_mv_grid_1')
  // One OK is enough here, because the film's preview has already been opened by the first one.
  await press('Enter')
  await page.locator('[data-focus^=page_]').waitFor()
  await hasComeToRest(page)
  await press('Backspace')
  await focusComesTo('tv_mv_grid_1')
  await go('Escape', 'tv_mv_cat_0')
  await go('Backspace', 'tv_tab_2')
})

test('the seasons and episodes of a series are shown beside it, one key away', async () => {
  const { go } = remote
  await tab(3).focus()
  await go('ArrowDown', 'tv_series_mode_all')
  await page.getByText('TEMPORADAS').waitFor()
  await go('Enter', 'tv_sr_cat_0')
  await go('ArrowRight', 'tv_sr_grid_0')
  await go('Enter', 'tv_series_chip_0')
  await go('ArrowDown', 'tv_series_ep_0', 'tv_ep_1')
  await page.getByText('E02 — Lo que quedó en el muelle').waitFor()
  await go('ArrowUp', 'tv_series_ep_0', 'tv_series_chip_0', 'tv_series_preview_open')
  await go('Escape', 'tv_sr_grid_0')
})

test('the next start shows the last group, and the focus moves there and not to all channels', async () => {
  const { go, press, holdOk, focusComesTo } = remote
  // Gives undefined if the active element has no focus name, for example while the page is still
  // loading. The callers poll, so that state simply counts as not there yet.
  const focused = () => page.evaluate(() => (document.activeElement as HTMLElement).dataset.focus)
  const startAgain = async () => {
    await page.reload()
    await focusComesTo('tv_tab_0')
    await go('ArrowRight', 'tv_tab_1')
  }
  const lastGroupIsShown = () => expect.poll(cellNames, patience).toEqual(['Medianoche 18+'])
  await selectAdultGroup()
  await startAgain()
  await lastGroupIsShown()
  // In the first test the same key leads from the tab to the "all" button. With a restored group
  // it must lead straight to the group's first channel.
  await go('ArrowDown', 'tv_live_grid_0')
  await press('ArrowLeft')
  // The position of the restored group in the list is not what matters here, so any group is
  // accepted.
  await expect.poll(focused).toMatch(/^tv_live_cat_/)
  await holdOk()
  await page.getByText('Grupo añadido').waitFor()
  await startAgain()
  // OK may be pressed before the player has restored the last group.
  await press('Enter')
  await lastGroupIsShown()
  // Two results are fine, since it depends on whether OK came before or after the group was
  // restored. The "all" button is not among them, and landing there would mean that the group was
  // lost.
  await expect.poll(focused).toMatch(/^tv_live_(mode_my|grid_0)$/)
})

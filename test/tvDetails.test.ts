/*
 * Checks the detail pages of films and series on the TV, and how playback is entered from them and
 * left again. One player with two stored watch records serves nearly all tests, while each test
 * gets a fresh window that starts on the first tab. Progress saved by one test stays for the next,
 * so positions are matched as ranges. Answers of the world are delayed, replaced or made to fail
 * where a test needs it.
 */
import type { Page } from 'playwright-core'
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import type { WatchProgressRecord } from '../src/core/catalog'
import { shownTitle } from '../src/core/titles/shownTitle'
import { closeBrowser, openWindow } from './player'
import { remoteOf } from './remoteControl'
import { startForViewer } from './viewer'
import { startWorld } from './world'
import { madeStreams } from './world/madeStreams'

/** Long enough for a busy machine. */
const patience = { timeout: 30_000 }

let world: Awaited<ReturnType<typeof startWorld>>
let player: Awaited<ReturnType<typeof startForViewer>>
let page: Page
let remote: ReturnType<typeof remoteOf>

beforeAll(async () => {
  await madeStreams('movie/2024.mkv', 'series/3002202.mkv', 'series/3002108.mkv', 'series/3002201.mp4')
  world = await startWorld()
  player = await startForViewer(world.account, {
    device: 'tv',
    env: world.environment,
    async before({ data }, providerId) {
      // Runs the one-off reset now, because the first start would otherwise run it and delete the records below.
      await data.clearPersonalLibraryRecords(false)
      // Stores a record for the item with exactly this catalogue name. The default of 95 of 600
      // seconds is what the pages show as 01:35, and fields passed in "progress" win because they
      // are spread last.
      const watch = async (
        type: 'movie' | 'series',
        name: string,
        progress: Partial<WatchProgressRecord> = {},
      ) => {
        const items = await data.findStreamsPage({ providerId, type, limit: 100 })
        const streamId = items.find(item => item.name === name)!.url
        const record = { type, name, providerId, streamId, duration: 600, position: 95 }
        await data.saveWatchProgress({ ...record, ...progress })
      }
      await watch('movie', '4K - Nueve inviernos (2019) UHD')
      // Names season 2 and one of its episodes, which is why the tests below expect "T2" and E02
      // to be selected when the page of the series opens.
      await watch('series', 'ES - Estación Aurora 17 (2024)', { episodeId: '3002202', seasonNumber: 2 })
    },
  })
}, 240_000)

afterAll(async () => {
  await closeBrowser()
  await player.stop()
  await world.close()
})

beforeEach(async () => {
  page = await openWindow(player.address, 'tv')
  remote = remoteOf(page)
  await remote.focusComesTo('tv_tab_0')
  // Vitest runs a function returned from this hook after the test, so the window closes even if
  // the test fails.
  return () => page.close()
})

/**
 * A page can be opened from another page, with the earlier one still in the document. The last one
 * is the one in front.
 */
const titlePage = () => page.locator('[data-focus^=page_]').last()
const isShown = (text: string | RegExp) => titlePage().getByText(text).first().waitFor(patience)

/** Presses Back twice: the first press only hides the player's controls. */
async function leavePlayer() {
  // Back would act on the details page instead if it were pressed before the player shows a
  // picture.
  await page.locator('video, canvas').first().waitFor(patience)
  await remote.press('Backspace', 'Backspace')
}

/** Opens a title's page from the context menu of its tile. */
async function openDetails(tab: string, group: string, name: string) {
  await page.locator(`[data-focus=${tab}]`).click()
  await page.getByText(group, { exact: true }).first().click(patience)
  // The tile shows a cleaned title and not the raw catalogue name, so the name goes through the
  // same function as in the app before it is searched for.
  const tile = page.locator('[data-focus*=_grid_]', { hasText: shownTitle({ name }) })
  await tile.waitFor(patience)
  await tile.focus()
  await remote.press('ContextMenu')
  await page.getByText('Más detalles', { exact: true }).click()
}

const openFilm = async (name: string) => {
  await openDetails('tv_tab_2', '4K | UHD', name)
  await remote.focusComesTo('tv_det_btn_play')
}
const openSeries = () =>
  openDetails('tv_tab_3', 'ES | Series Ciencia ficción', 'ES - Estación Aurora 17 (2024)')

test('a series in progress resumes where it was left, even if OK is pressed again while it loads', async () => {
  // Keeps the seasons from arriving for two seconds, so that the second OK below falls into the
  // loading time.
  world.spoil('get_series_info', { delayMs: 2000 })
  await remote.go('ArrowDown', 'tv_home_screen')
  await page.getByText('CONTINUAR VIENDO').waitFor(patience)
  await remote.press('ArrowDown')
  await remote.go('Enter', 'tv_sd_play', 'TvPlayerRoot')
  await isShown(/Lo que quedó en el muelle/)
  // Accepts 95 to 99 seconds: playback starts at 01:35 and may have advanced a little before the
  // text is read.
  await isShown(/01:3[5-9]/)
  await leavePlayer()
  await remote.focusComesTo('tv_sd_play')
  await remote.go('Backspace', 'tv_home_screen')
})

test('a film resumes where it was left, once the viewer has agreed to 4K', async () => {
  await openFilm('4K - Nueve inviernos (2019) UHD')
  await isShown('Continuar  01:35')
  await isShown('2h 11min')
  // The row of buttons is a ring: Right on the favourite button leads back to the first one.
  await remote.go('ArrowRight', 'tv_det_btn_cont', 'tv_det_btn_fav', 'tv_det_btn_play', 'tv_det_btn_cont')
  await remote.go('ArrowDown', 'tv_det_cat_0', 'tv_det_sim_0')
  await remote.go('ArrowRight', 'tv_det_sim_1', 'tv_det_sim_2')
  // Going up returns to the "continue" button from which the focus left the row, not to the row's
  // first button.
  await remote.go('ArrowUp', 'tv_det_cat_1', 'tv_det_btn_cont')

  await remote.go('Enter', 'tv_4k_notice_continue')
  await remote.go('ArrowRight', 'tv_4k_notice_cancel')
  // The notice can be left through its cancel button or, as below, with Back. Both return to the
  // button that opened it, and the notice appears again the next time, because only agreeing leads
  // on to the player.
  await remote.go('Enter', 'tv_det_btn_cont')
  await remote.go('Enter', 'tv_4k_notice_continue')
  await remote.go('Backspace', 'tv_det_btn_cont')
  await remote.go('Enter', 'tv_4k_notice_continue', 'TvPlayerRoot')
  await isShown(/01:3[6-9]/)
  await leavePlayer()
  await remote.focusComesTo('tv_det_btn_cont')
  // The button must now show a later time than the stored 01:35. The pattern takes 01:36 to 01:39,
  // and through the single digits 4 and 5 also 01:40 to 01:59.
  await isShown(/Continuar {2}01:(3[6-9]|[45])/)

  // “Ver ahora” offers to resume, too.
  await remote.go('ArrowLeft', 'tv_det_btn_play')
  await remote.go('Enter', 'tv_4k_notice_continue', 'dialog_Reanudar', 'TvPlayerRoot')
  await isShown(/01:(3[7-9]|[45])/)
})

test('without film data, the home leads to the copy being watched, not the one added last', async () => {
  const name = 'ES - Órbita baja (2025)'
  // Started without the environment that the shared player gets, so this one has no film data. It
  // needs its own window as well, and both are closed within the test.
  const plain = await startForViewer(world.account, {
    device: 'tv',
    async before({ data }, providerId) {
      await data.clearPersonalLibraryRecords(false)
      const films = await data.findStreamsPage({ providerId, type: 'movie', limit: 100 })
      const streamId = films.find(film => film.name === name)!.url
      const record = { type: 'movie', name, providerId, streamId } as const
      await data.saveWatchProgress({ ...record, duration: 600, position: 95 })
    },
  })
  const window = await openWindow(plain.address, 'tv')
  await window.locator('[data-zone=movies] > [role=button]', { hasText: 'Órbita baja' }).click(patience)
  await window.getByText('Continuar  01:35').waitFor(patience)
  await window.close()
  await plain.stop()
})

test('a title that the user lacks shows which services have it, and leads back to its card', async () => {
  const unknown = { title: 'Zorro de papel', release_date: '2024-01-01', poster_path: null, vote_average: 0 }
  // The recommendation and the details must carry the same id, because the page asks for the
  // details of the film that was chosen from the list.
  const list = { page: 1, total_pages: 1, results: [{ ...unknown, id: 5105 }] }
  world.spoil('/movie/5004/recommendations', { body: JSON.stringify(list) })
  world.spoil('/movie/5105?', { body: JSON.stringify({ ...unknown, id: 5105, runtime: 45 }) })
  await openFilm('4K - Órbita baja (2025) 4K')
  await isShown('Zorro de papel')
  await remote.go('ArrowDown', 'tv_det_cat_0', 'tv_det_sim_0')
  await remote.go('Enter', 'tv_det_btn_play')
  for (const text of ['45min', 'Sin sinopsis disponible', 'Max · Alquiler']) await isShown(text)
  await isShown(/No encontrado en tu catálogo actual/)
  // There is nothing to play, so OK on the play button repeats the message as a status and the
  // page stays open.
  await remote.press('Enter')
  await page.getByRole('status').getByText('No encontrado en tu catálogo actual').waitFor()
  await remote.go('Backspace', 'tv_det_sim_0')
  await remote.go('Backspace', 'tv_mv_grid_1')
})

test('the page of a series opens at the last episode watched, and the arrow keys keep its season', async () => {
  await openSeries()
  await remote.focusComesTo('tv_sd_back')
  const selected = titlePage().locator('[aria-pressed=true]').first()
  await expect.poll(() => selected.innerText(), patience).toBe('T2')
  await isShown('E02 — Lo que quedó en el muelle')
  await isShown(/^2024$/)
  expect(await page.locator('video').count()).toBe(0)

  await remote.go('ArrowDown', 'tv_sd_play', 'tv_sd_fav')
  // Right enters the seasons at the selected one, not at the first.
  await remote.go('ArrowRight', 'tv_sd_chip_2')
  await remote.go('ArrowDown', 'tv_sd_ep0', 'tv_sd_ep_1', 'tv_sd_ep_2')
  await isShown('E03 — Nadie llama a esta hora')
  await remote.go('ArrowUp', 'tv_sd_ep_1', 'tv_sd_ep0', 'tv_sd_chip_2')
  expect(await selected.innerText()).toBe('T2')
  // Moving the focus to another season selects it without OK, which is why the selection has
  // changed to "T1" once the focus has passed over it.
  await remote.go('ArrowLeft', 'tv_sd_chip0', 'tv_sd_play')
  expect(await selected.innerText()).toBe('T1')
  await remote.press('Backspace')
  await remote.focusComesTo('tv_sr_grid_0')
})

test('after playback has reached the next season, its page selects the episode that was reached', async () => {
  await openSeries()
  await remote.focusComesTo('tv_sd_back')
  await remote.go('ArrowDown', 'tv_sd_play')
  await remote.go('ArrowRight', 'tv_sd_chip_2')
  await remote.go('ArrowLeft', 'tv_sd_chip0')
  // Gives tv_sd_ep_1 to tv_sd_ep_7, so together with tv_sd_ep0 the focus walks down to the eighth
  // episode. It is the last of season 1, and the next one after it is therefore T2, episode 1.
  const others = Array.from({ length: 7 }, (_, i) => `tv_sd_ep_${i + 1}`)
  await remote.go('ArrowDown', 'tv_sd_ep0', ...others)
  await remote.go('Enter', 'TvPlayerRoot')
  // A time above zero proves that the episode is really running before the next keys are sent.
  await isShown(/00:0[1-9]/)
  // To "Sig. cap."
  await remote.press('ArrowRight', 'ArrowRight', 'ArrowRight', 'Enter')
  await isShown('T2 · Ep 1')
  await isShown(/00:0[1-9]/)
  await leavePlayer()
  await remote.focusComesTo('tv_sd_ep0')
  expect(await titlePage().locator('[aria-pressed=true]').first().innerText()).toBe('T2')

  // Saving the progress doesn't move the focus back if the viewer has moved it in the meantime.
  await remote.go('Enter', 'TvPlayerRoot')
  await isShown(/00:0[1-9]/)
  await leavePlayer()
  await page.locator('[data-focus=tv_sd_ep0]:focus').waitFor(patience)
  await remote.press('ArrowDown')
  // Leaves time for the progress to be saved and the page to update. The focus is checked only
  // afterwards, since a late jump back to the first episode is what this part looks for.
  await page.waitForTimeout(1000)
  await remote.focusComesTo('tv_sd_ep_1')
  await isShown(/^E02 — /)
})

test('the page of a series shows a message if the server can’t provide its seasons', async () => {
  const restore = world.spoil('get_series_info', { status: 500 })
  await openSeries()
  await remote.focusComesTo('tv_sd_back')
  await isShown('No se pudieron cargar los episodios')
  await remote.go('ArrowDown', 'tv_sd_play')
  // Without seasons there is nothing to the right, so the focus stays on the button, and OK there
  // must not open a player.
  await remote.press('ArrowRight', 'Enter')
  await remote.focusComesTo('tv_sd_play')
  restore()
  await remote.go('Backspace', 'tv_sr_grid_0')
})

/*
 * Drives the film and series screens in a real browser, from browsing and favourites to resuming,
 * downloads, search and trailers. The tests share one world, one player and one page, and run in
 * order, so favourites, watch progress and the window size carry over from one to the next. Most
 * of them therefore begin by opening a section at its full list and end by closing what they
 * opened. Where a test needs a failing or different answer from the service, it calls
 * `world.spoil` and undoes that with the function it gets back.
 */
import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { WatchProgressRecord } from '../src/core/catalog'
import { fingerOn } from './finger'
import { closeBrowser, openWindow, screens } from './player'
import { closedHasGone } from './remoteControl'
import { startForViewer } from './viewer'
import { startWorld } from './world'
import { madeStreams } from './world/madeStreams'

/** Long enough for a busy machine. */
const patience = { timeout: 25_000 }

let world: Awaited<ReturnType<typeof startWorld>>
let player: Awaited<ReturnType<typeof startForViewer>>
let page: Page

const film = 'Nueve inviernos'
const series = 'Estación Aurora 17'

beforeAll(async () => {
  // The two series files carry the ids of episodes, and 3002201 is the one recorded below as being
  // watched.
  await madeStreams('movie/2002.mkv', 'series/3002201.mp4', 'series/3002202.mkv')
  world = await startWorld()
  player = await startForViewer(world.account, {
    device: 'phone',
    env: world.environment,
    async before({ data }, providerId) {
      // Runs the one-off reset now, because the first start would otherwise run it and delete the records below.
      await data.clearPersonalLibraryRecords(false)
      const watch = async (
        type: 'movie' | 'series',
        name: string,
        progress: Partial<WatchProgressRecord>,
      ) => {
        // Looks only at the first 100 titles of the type. A name that isn't among them leaves
        // `item` undefined, and the setup fails on the next line but one.
        const items = await data.findStreamsPage({ providerId, type, limit: 100 })
        const item = items.find(item => item.name.startsWith(`ES - ${name}`))!
        // Stores the full name with its `ES - ` prefix, although the tests look for tiles without
        // it. Position 95 is what the offer to resume later shows as 01:35, since 95 = 60 + 35.
        const record = { type, name: item.name, providerId, streamId: item.url, duration: 600, position: 95 }
        // `progress` is spread last, so it can add the episode and season of a series or replace a
        // default.
        await data.saveWatchProgress({ ...record, ...progress })
      }
      await watch('movie', film, {})
      await watch('series', series, { episodeId: '3002201', seasonNumber: 2 })
    },
  })
  page = await openWindow(player.address, 'phone')
}, 240_000)

afterAll(async () => {
  // Ends things in the reverse order of their start: the browser uses the player, and the player
  // uses the world.
  await closeBrowser()
  await player.stop()
  await world.close()
})

/**
 * These helpers are functions because `page` is only assigned in `beforeAll`. A locator made while
 * the file loads would have no page to search.
 */
const section = (kind: 'movies' | 'series') => page.locator(`[data-focus=${kind}_screen]`)
/** The last match, because tiles of the previous tab may still be fading out. */
const tile = (kind: 'movies' | 'series', name: string) =>
  section(kind).locator('[data-index]').getByText(name, { exact: true }).last()
/**
 * Matches by prefix, as the rest of the name differs between titles, and takes the last match if
 * several pages are in the document.
 */
const titlePage = () => page.locator('[data-focus^=page_]').last()
const picture = () => page.locator('[data-focus^=page_] video')

const openSection = (name: 'Pelis' | 'Series') => page.getByRole('button', { name, exact: true }).tap()

async function openEverything(name: 'Pelis' | 'Series', kind: 'movies' | 'series') {
  // Chooses the group ALL each time, because the previous test may have left the section at
  // favourites or at what was watched last.
  await openSection(name)
  await section(kind).getByLabel('ALL', { exact: true }).tap()
  await section(kind).locator('[data-focus=groups_close]').tap()
}

/** Opens the page of the series in progress, at its second season. */
async function openSeriesPage() {
  await openEverything('Series', 'series')
  await tile('series', series).tap()
  // The first tap only shows the details of the series beside or over the list. This button leads
  // on to its own page.
  await section('series').getByText('VER TEMPORADAS').tap(patience)
  await titlePage().getByText('Temporada 2 · 8 episodios').waitFor(patience)
}

/** Accepts the offer to resume at `time`, checks that the title plays, and leaves the player. */
async function playsFrom(time: string) {
  await page.getByText(`¿Deseas reanudar desde ${time}`).waitFor(patience)
  await page.getByText('Reanudar', { exact: true }).last().tap()
  await picture().waitFor(patience)
  // `videoWidth` stays 0 until the browser has read the dimensions of the video, so another value
  // shows that the stream really arrived and not just that the player opened.
  await expect
    .poll(() => picture().evaluate(video => (video as HTMLVideoElement).videoWidth), patience)
    .not.toBe(0)
  await page.keyboard.press('Escape')
  // Waits until the player is gone, so that the next step acts on the page behind it.
  await picture().waitFor({ state: 'detached' })
}

test('on a phone, a tap shows details of a film, and its page suggests others', async () => {
  await openEverything('Pelis', 'movies')
  await tile('movies', film).tap()
  await section('movies').getByText(/^★ \d/).waitFor(patience)
  await section('movies').getByText('MÁS DETALLES').tap()
  await titlePage().getByText('SUGERIDO PARA TI').waitFor(patience)
  expect(await titlePage().getByText('VER EN CATÁLOGO').count()).toBeGreaterThan(3)
  await titlePage().getByLabel('Favorito').tap()
  await titlePage().getByLabel('Volver').tap()

  await section('movies').getByLabel('FAVORITOS').tap()
  // The chosen film is in both groups, so its tile alone can't tell whether the favourites are
  // shown yet. The disappearance of a film that isn't a favourite does.
  await tile('movies', 'La luz de Ártica').waitFor({ state: 'detached' })
  await tile('movies', film).tap()
  await titlePage().getByText('REPRODUCIR').waitFor()
  // Opening a favourite leads to its page, and must not start playing it.
  expect(await picture().count()).toBe(0)
  await titlePage().getByLabel('Volver').tap()
})

test('holding a film marks it as a favourite, and opens nothing', async () => {
  await openEverything('Pelis', 'movies')
  const held = tile('movies', 'Órbita baja')
  // A finger that only stops a scrolling list adds no favourite, however long it stays.
  await held.evaluate(element => {
    element.dispatchEvent(new Event('scroll'))
    element.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true, pointerType: 'touch' }))
  })
  // An absence can't be waited for: the check below would pass at once. The pause gives a wrong
  // favourite time to appear.
  await page.waitForTimeout(700)
  expect(await page.getByText(/^Añadido a favoritos/).count()).toBe(0)

  await (await fingerOn(page)).hold(held)
  // If there was a tap shortly before, the browser reports a double click when the finger is lifted.
  await held.dispatchEvent('dblclick')
  await page.getByText(/^Añadido a favoritos/).waitFor()
  expect(await titlePage().count()).toBe(0)
})

test('asks before resuming what was watched last, and continues from there', async () => {
  await openEverything('Pelis', 'movies')
  await section('movies').getByLabel('ULTIMO VISTO').tap()
  await tile('movies', film).tap()
  // In this group a tap leads directly to the offer to resume, without the details in between.
  await playsFrom('01:35')
  await titlePage().getByLabel('Volver').tap()

  await openSection('Series')
  await section('series').getByLabel('ULTIMO VISTO').tap()
  await section('series').getByText('VIENDO').last().waitFor(patience)
  await tile('series', series).tap()
  await playsFrom('01:35')
  // Season 2 and episode 3002201 were recorded in `beforeAll`. Leaving the player must lead to the
  // page of the series with that episode still offered.
  await titlePage()
    .getByText(/^Reanudar: T2 E1$/)
    .waitFor()
  await titlePage().getByText('Temporada 2 · 8 episodios').waitFor()
  await titlePage().getByLabel('Volver').tap()
})

test('returns to the resumed episode, even far down a long season', async () => {
  // Gives the recorded id 3002201 to index 39, which is episode 40 and is called `Parte 40`. The
  // others use their index as id, so only this one matches the stored progress, and it lies far
  // below the first screen.
  const episodes = Array.from({ length: 45 }, (_, i) => ({
    id: i === 39 ? 3002201 : i,
    episode_num: i + 1,
    title: `Parte ${i + 1}`,
    container_extension: 'mp4',
  }))
  // Puts the long list under season 2, the season of the stored progress. It has to be in place
  // before the series is opened.
  const restore = world.spoil('get_series_info', { body: JSON.stringify({ episodes: { 2: episodes } }) })
  await openEverything('Series', 'series')
  await tile('series', series).tap()
  await section('series').getByText('VER TEMPORADAS').tap(patience)
  await titlePage()
    .getByText(/^Reanudar: T2 E40$/)
    .tap(patience)
  // Only the start of the time is given, because the previous test played on from 01:35 and may
  // have stored a slightly later position. Anything from 01:30 to 01:39 matches.
  await playsFrom('01:3')
  // Without a box the result is undefined, which fails the comparison, so the poll goes on until
  // the episode has been drawn and its top edge lies above the bottom of the screen.
  const place = async () => (await titlePage().getByText('40 — Parte 40').boundingBox())?.y
  await expect.poll(place).toBeLessThan(screens.phone.viewport.height)
  restore()
  await titlePage().getByLabel('Volver').tap()
})

test('downloads an episode from the sheet of its season, which then shows it as downloaded', async () => {
  await openSeriesPage()
  // A locator searches anew at each use, so this one can be defined before the sheet opens and
  // serves both times that it does.
  const sheet = page.getByRole('dialog', { name: 'Descargar episodio · Temporada 2' })
  await titlePage().getByText('DESCARGAR...').tap()
  const notice = page.getByRole('dialog', { name: /^Aviso/ })
  // The box is ticked before continuing. When the sheet is opened again below, the notice is no
  // longer expected.
  await notice.getByRole('checkbox').tap()
  await notice.getByText('Continuar').tap()
  await sheet.getByText('1 — La primera marea').tap()
  await page.getByText('Descarga iniciada: La primera marea').waitFor()
  await titlePage().getByLabel('Ya descargado').waitFor(patience)
  // Comes before the second opening, so that `sheet` can't match the one that is just closing.
  await closedHasGone(page)
  await titlePage().getByText('DESCARGAR...').tap()
  await sheet.getByText('Ya descargado').waitFor()
  await page.keyboard.press('Escape')
  await sheet.waitFor({ state: 'detached' })
  await titlePage().getByLabel('Volver').tap()
})

test('keeps the season and the episode in view when a tablet is rotated', async () => {
  await openSeriesPage()
  const episode = (name: string) => titlePage().getByText(name)
  await episode('8 — Cuando vuelva la luz').scrollIntoViewIfNeeded()
  // Lets the scrolling settle, so that the position to be kept is final before the window changes.
  await page.waitForTimeout(300)
  // The page has the size of a phone up to here. The first size switches to the tablet, the second
  // turns it upright and stays in force after the test, which is why the later tests set a size of
  // their own.
  for (const viewport of [screens.tablet.viewport, { width: 700, height: 1000 }]) {
    await page.setViewportSize(viewport)
    await titlePage().getByText('Temporada 2 · 8 episodios').waitFor()
    const box = () => episode('8 — Cuando vuelva la luz').boundingBox()
    // Measures again at each attempt, since the layout may still be moving after the change of
    // size. A missing box throws, which the poll treats as one more failed attempt.
    await expect.poll(async () => (await box())!.y).toBeLessThan(viewport.height)
  }
  await titlePage().getByLabel('Volver').tap()
})

test('a tablet shows the seasons beside the list, and an error if they can’t be loaded', async () => {
  await page.setViewportSize(screens.tablet.viewport)
  await openEverything('Series', 'series')
  // Must come before the tap, which makes the section ask for the seasons. No earlier test has
  // opened this series.
  const restore = world.spoil('get_series_info', { status: 500 })
  await tile('series', 'Quinta planta').tap()
  await section('series').getByText('No se pudo cargar temporadas.').waitFor(patience)
  // The service has to answer again before the button for another try is tapped.
  restore()
  await section('series').getByText('Reintentar').tap()
  await section('series').getByText('1 — La primera marea').waitFor(patience)

  await section('series').getByLabel('ULTIMO VISTO').tap()
  await tile('series', series).tap()
  await section('series').getByText('Reanudar T2 E1').waitFor(patience)
  await section('series').getByText('2 — Lo que quedó en el muelle').tap()
  // Any time from 00:02 to 00:09 proves that the episode runs. `attached` is enough, because the
  // clock may be hidden along with the controls.
  await page.getByText(/^00:0[2-9]$/).waitFor({ state: 'attached', ...patience })
  await page.keyboard.press('Escape')
  await picture().waitFor({ state: 'detached' })
  // The offer moves from episode 1 to episode 2 even after these few seconds.
  await section('series').getByText('Reanudar T2 E2').waitFor(patience)
  // Briefly opening an episode doesn't count as watching it.
  expect(await section('series').locator('[data-watched]').count()).toBe(0)
})

test('the search beside the list covers all titles or favourites, and is kept when the tablet is rotated', async () => {
  const { width, height } = screens.tablet.viewport
  await page.setViewportSize({ width, height })
  await openEverything('Pelis', 'movies')
  const favourite = tile('movies', 'Donde duerme el viento')
  // This film must be a favourite for the second count below, and its title is one of the two that
  // contain the search text.
  await (await fingerOn(page)).hold(favourite)
  await page.getByText(/^Añadido a favoritos/).waitFor()
  const field = section('movies').getByPlaceholder(/^Buscar en/)
  await field.tap()
  // Makes room for an on-screen keyboard, as some desktops do.
  await page.setViewportSize({ width, height: height / 2 })
  await page.keyboard.type('viento')
  await section('movies').getByText('2 películas').waitFor()
  await page.setViewportSize({ width, height })
  // Keeps the text and narrows the search. Films marked by earlier tests don't contain `viento`,
  // so one of the two remains.
  await section('movies').getByText('Favoritos', { exact: true }).tap()
  await section('movies').getByText('1 película', { exact: true }).waitFor()
  await page.setViewportSize(screens.phone.viewport)
  // The phone layout has a search field of its own, so the text is read from whichever field is
  // there now.
  await expect.poll(() => section('movies').getByRole('textbox').inputValue()).toBe('viento')
  await favourite.waitFor()
  // Ends the search, since the next test needs the whole list.
  await section('movies').getByLabel('Cerrar búsqueda').tap()
})

test('a trailer closes at its end, and shows a message if its page doesn’t load', async () => {
  await page.setViewportSize(screens.tablet.viewport)
  await openEverything('Pelis', 'movies')
  await tile('movies', 'Donde duerme el viento').tap()
  const trailer = page.getByRole('dialog', { name: 'Tráiler oficial' })
  // Breaks the connection for the trailer's page only, so the details of the film still load.
  const restore = world.spoil('/trailers/', { hangUp: true })
  await section('movies').getByText('Tráiler', { exact: true }).tap()
  await trailer.getByText('No se puede abrir el tráiler').waitFor(patience)
  restore()
  await trailer.getByText('Reintentar').tap()
  await trailer.frameLocator('iframe').getByText('prueba_5009').click(patience)
  // The test doesn't close the dialog itself. It has to go away after the click inside the frame.
  await trailer.waitFor({ state: 'detached' })
})

test('a larger window shows the same films, and the focus can move along its tabs', async () => {
  await page.setViewportSize({ width: 393, height: 520 })
  for (const [name, kind] of [
    ['TV', 'live'],
    ['Pelis', 'movies'],
  ]) {
    await page.getByRole('button', { name: name!, exact: true }).tap()
    // Scrolls both lists away from the top, so that a position lost in the change of layout would
    // show up as 0.
    await page.locator(`[data-focus=${kind}_list]`).evaluate(list => list.scrollTo(0, 700))
    await page.waitForTimeout(300)
  }
  await page.setViewportSize({ width: 1280, height: 720 })
  const films = page.locator('[data-focus=tv_movies_grid]')
  // The large layout uses another element for the films, so the position must have been carried
  // over to it.
  await expect.poll(() => films.evaluate(({ scrollTop }) => scrollTop), patience).toBeGreaterThan(0)
  await page.locator('[data-focus=tv_tab_2]').press('ArrowLeft')
  await page.locator('[data-focus=tv_live_grid] [data-index]').first().waitFor(patience)
  // Gives the newly filled grid time to take the focus by mistake. Only then does the check of the
  // tab mean something.
  await page.waitForTimeout(300)
  expect(await page.locator('[data-focus=tv_tab_1]:focus').count()).toBe(1)
})

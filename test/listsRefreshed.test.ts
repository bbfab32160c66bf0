/*
 * Checks that refreshing a list in the background doesn't disturb what is open: a film's page, a
 * preview, an episode's page and a film being played. The first three tests share a helper that
 * makes the list old, swaps the playlist on the server and returns a function that waits for the
 * refresh. The last one prepares its own server answers, because it depends on two films with the
 * same name. All of them use one world, and each test stops its own player.
 */
import { afterAll, expect, test } from 'vitest'
import { closeBrowser, openWindow, type screens } from './player'
import { startForViewer } from './viewer'
import { startWorld } from './world'
import { madeStreams } from './world/madeStreams'

const world = await startWorld()
afterAll(async () => {
  await closeBrowser()
  await world.close()
})

/**
 * Opens a window whose list is two days old, so that it is refreshed after a few seconds. All addresses change, and a new
 * channel comes first.
 */
async function openWithOldList(device: keyof typeof screens) {
  const dayMs = 24 * 60 * 60_000
  const player = await startForViewer(
    { playlistUrl: world.fleetingUrl },
    {
      device,
      before: ({ data }, providerId) =>
        data.updateProvider(providerId, { lastSyncAt: Date.now() - 2 * dayMs }),
    },
  )
  const list = await (await fetch(world.playlistUrl)).text()
  const added = `#EXTINF:-1 group-title="ES | Generalistas",Canal Nuevo\n${world.origin}/live/new.ts\n`
  // Given a string, replace changes only the first match, so the new channel lands above the
  // former first one and the rest of the list moves down by one.
  world.spoil('fleeting.m3u', { body: list.replace('#EXTINF', `${added}#EXTINF`) })
  const downloads = () => world.requests.filter(({ address }) => address.includes('fleeting.m3u')).length
  // Counted before the window opens, so that downloads made up to here don't pass for the refresh.
  const before = downloads()
  const window = await openWindow(player.address, device)
  const refreshed = async () => {
    // A request is listed before its answer is complete, so this only shows that the download has
    // begun. The two seconds after it leave time for the import.
    await expect.poll(downloads, { timeout: 30_000 }).toBeGreaterThan(before)
    await window.waitForTimeout(2000)
  }
  return { player, window, refreshed }
}

test('a film’s page that was open while its list was refreshed can still mark it as a favourite', async () => {
  const { player, window, refreshed } = await openWithOldList('tablet')
  const films = window.locator('[data-focus=movies_screen]')
  await window.getByText('Pelis', { exact: true }).click()
  await films.locator('[data-index]').getByText('Nueve inviernos', { exact: true }).click()
  await window.getByText('Ver ficha completa').click()
  const mark = window.getByText('AÑADIR A FAVORITOS')
  // The page must be open before the refresh, so that it still holds what it loaded from the old
  // list when the button is clicked.
  await mark.waitFor()
  await refreshed()
  await mark.click()
  await window.keyboard.press('Escape')
  await films.getByText('En favoritos').waitFor()
  await films.getByLabel('FAVORITOS').click()
  await films.locator('[data-index]').getByText('Nueve inviernos', { exact: true }).waitFor()
  // This film isn't a favourite. Once it has gone, the list is known to be filtered.
  await films
    .locator('[data-index]')
    .getByText('La luz de Ártica', { exact: true })
    .waitFor({ state: 'detached' })
  await player.stop()
})

test('the preview on a TV plays on while its list is refreshed', async () => {
  await madeStreams('live/1003.ts')
  const { player, window, refreshed } = await openWithOldList('tv')
  const streams = () => world.requests.filter(({ address }) => address.includes('/live/')).length
  const patience = { timeout: 25_000 }
  await window.locator('[data-focus=tv_tab_1]').click()
  await window.locator('[data-focus=tv_live_mode_all]').click(patience)
  await window.locator('[data-index]').getByText('Orilla TV', { exact: true }).click(patience)
  const preview = window.locator('[data-preview=playing]')
  await preview.waitFor(patience)
  await refreshed()
  expect(await preview.count()).toBe(1)
  // One request in all: the refresh must not make the preview load its stream again.
  expect(streams()).toBe(1)
  await window.keyboard.press('Enter')
  await window.locator('h1', { hasText: 'Orilla TV' }).waitFor(patience)
  await player.stop()
})

test('on a TV, the page of an episode that was open during a refresh can still mark it as a favourite', async () => {
  const { player, window, refreshed } = await openWithOldList('tv')
  const patience = { timeout: 25_000 }
  const tile = window.locator('[data-index]', { hasText: 'Puerto Ceniza S01 E02' })
  await window.locator('[data-focus=tv_tab_3]').click()
  // A right click opens the episode's options, from which its page is reached.
  await tile.click({ button: 'right', ...patience })
  await window.getByText('Más detalles', { exact: true }).click()
  const mark = window.getByText('Añadir a Mis Series', { exact: true })
  await mark.waitFor(patience)
  await refreshed()
  await mark.click()
  await window.keyboard.press('Backspace')
  await window.locator('[data-focus$=_mode_fav]').last().click()
  await tile.waitFor(patience)
  // The first episode wasn't marked, so it has to leave the list once only favourites are shown.
  await window.locator('[data-index]', { hasText: 'S01 E01' }).first().waitFor({ state: 'detached' })
  await player.stop()
})

test('a film plays on if a refresh renames it while another copy keeps its name', async () => {
  await madeStreams('movie/2001.mp4', 'movie/2002.mkv')
  const { server, user, password } = world.account
  const films = `${server}/player_api.php?username=${user}&password=${password}&action=get_vod_streams`
  const list: { stream_id: number }[] = await (await fetch(films)).json()
  // Films without an entry in `names` are passed on unchanged, because spreading undefined adds
  // nothing. With `{ 2001: 'Norte' }`, only film 2001 gets a new name.
  const named = (names: Record<number, string>) =>
    JSON.stringify(
      list.map(film => ({ ...film, ...(names[film.stream_id] && { name: names[film.stream_id] }) })),
    )
  // Both copies are called Norte at the first import. In the later answer 2001 keeps that name and
  // 2002 becomes Norte 4K, so looking the film up by its old name would lead to the wrong copy.
  const restore = world.spoil('get_vod_streams', { body: named({ 2001: 'Norte', 2002: 'Norte' }) })
  const player = await startForViewer(world.account, {
    async before({ data, platform }, providerId) {
      // Prevents the one-off reset at the first start, which would delete the record below.
      await platform.preferences.set('telvane.dev_reset_personal_library_state_once.v1', true)
      const found = await data.findStreamsPage({ providerId, type: 'movie', limit: 100 })
      const { type, name, url: streamId } = found.find(({ url }) => url.endsWith('2002.mkv'))!
      // The progress belongs to copy 2002, at 100 of 600, so that is the copy the row for
      // continuing has to open.
      await data.saveWatchProgress({ providerId, streamId, type, name, position: 100, duration: 600 })
      // A time of 1 is one millisecond into 1970, so the list is long out of date when the window
      // opens.
      await data.updateProvider(providerId, { lastSyncAt: 1 })
    },
  })
  restore()
  // The answer is held back for eight seconds, so that the film can start while the old names are
  // still stored.
  world.spoil('get_vod_streams', { body: named({ 2001: 'Norte', 2002: 'Norte 4K' }), delayMs: 8000 })
  const refreshes = () =>
    world.requests.filter(({ address, completed }) => completed && address.includes('get_vod_streams')).length
  const before = refreshes()
  const patience = { timeout: 25_000 }
  const window = await openWindow(player.address, 'tablet')
  await window.locator('section', { hasText: 'Continuar viendo' }).getByText('Norte').click(patience)
  await window.locator('[data-focus^=page_] video').waitFor(patience)
  // Confirms that the film was on screen before the new list had been delivered. Otherwise the
  // test wouldn't cover a refresh during playback.
  expect(refreshes()).toBe(before)
  await expect.poll(refreshes, { timeout: 30_000 }).toBeGreaterThan(before)
  // The window only learns of the new films once everything has been imported.
  await window.waitForTimeout(7000)
  // Keeps only the file name: an address such as `/movie/a/b/2002.mkv` gives `2002.mkv`, and
  // addresses that don't match are dropped. The set ignores how often the file was requested.
  const opened = world.requests.flatMap(({ address }) => /^\/movie\/.*\/(.*)/.exec(address)?.[1] ?? [])
  expect(new Set(opened)).toEqual(new Set(['2002.mkv']))
  await player.stop()
})

import type { Locator } from 'playwright-core'
import { vi } from 'vitest'
import { newProvider, newStreamItem, type SeriesEpisode, type StreamItem } from '../src/core/catalog'
import type { Playable, StartOptions, startPlayback } from '../src/page/player/startPlayback'
import type { AppObjects } from '../src/page/window/AppObjects'
import { openPageOnDevice } from './pages/open'
import { connectToDevice, type screens } from './player'
import type { World } from './world'

/** Long enough for a busy machine. */
export const patience = { timeout: 30_000, interval: 200 }

declare const start: (what: Playable, options?: StartOptions) => void
declare const played: ReturnType<typeof startPlayback>
declare const objects: AppObjects

/** Stores the simulated provider on the device without importing it, and returns some of its items. */
export async function storeProvider(address: string, world: World) {
  const { device, close } = await connectToDevice(address)
  await device.database.init()
  // Keeps the player from clearing early versions' history, which it does once, when it first starts.
  // `openPageOnDevice` interrupts that start, so the next one would delete what the test has watched.
  await device.data.clearPersonalLibraryRecords(true)
  const { server, user, password } = world.account
  const account = { isM3u: false, xtreamBaseUrl: server, xtreamUser: user, xtreamPassword: password }
  const { id } = await device.data.saveProvider(newProvider({ name: 'Casa', isActive: true, ...account }))
  close()
  const item = (type: StreamItem['type'], kind: string, file: string, name: string) =>
    newStreamItem({
      type,
      name,
      providerId: id,
      categoryName: 'ES',
      url: `${server}/${kind}/@${id}:user/@${id}:password/${file}`,
    })
  const channels = [1001, 1002, 1003].map(id => item('live', 'live', `${id}.ts`, `Canal ${id}`))
  const series = item('series', 'series', '3001.ts', 'Puerto Ceniza')
  const episodes: SeriesEpisode[] = [1, 2, 3].map(number => ({
    id: `300110${number}`,
    title: `Marea ${number}`,
    episodeNumber: number,
    plot: 'Un faro sin luz.',
    containerExtension: number % 2 ? 'mp4' : 'mkv',
  }))
  const film = item('movie', 'movie', '2002.mkv', 'Órbita baja')
  return { channels, film, series, episodes, seasons: { 1: episodes } }
}

/** Opens a window with an almost empty page, from which the test can start the player. */
export async function openPlayerPage(address: string, device: keyof typeof screens = 'phone') {
  const window = await openPageOnDevice(device === 'tv' ? 'Playing&tv' : 'Playing', address, device)
  await window.waitForFunction(() => 'start' in globalThis)
  const control = (name: string | RegExp) => window.getByRole('button', { name }).first()
  /** Returns the text of a part of the controls, which may have to be shown first. */
  const shown = (part: Locator) =>
    vi.waitFor(async () => {
      const { width, height } = window.viewportSize()!
      if (!(await control('Cerrar').count())) await window.touchscreen.tap(width / 2, height / 3)
      return (await part.textContent({ timeout: 1000 }))!
    }, patience)
  return {
    window,
    control,
    shown,
    isPlaying: () => shown(control('Pausa')),
    start: (what: Playable, options?: StartOptions) =>
      window.evaluate(([what, options]) => start(what, options), [what, options] as const),
    /** Waits until the viewer leaves the player, and returns the result of `startPlayback`. */
    played: () => window.evaluate(() => played),
    async press(name: string | RegExp) {
      // Retries, because on a busy machine the controls may hide before the click.
      await vi.waitFor(async () => {
        await shown(control(name))
        await control(name).dispatchEvent('click', undefined, { timeout: 1000 })
      }, patience)
    },
    /** Resolves when the film is stored on the device. */
    download: (film: StreamItem) =>
      window.evaluate(async film => {
        const { downloads } = objects.device
        await downloads.startDownload({ ...film, isAdult: false })
        await new Promise<void>(resolve => {
          void downloads.onDownloadsChange(change => {
            const changed = 'all' in change ? change.all : 'changed' in change ? [change.changed] : []
            if (changed.some(({ sourceUrl, status }) => sourceUrl === film.url && status === 'completed'))
              resolve()
          })
        })
      }, film),
    historyOf: ({ url, providerId }: StreamItem) =>
      window.evaluate(
        async ([url, providerId]) => await objects.device.data.findWatchHistoryForStream(url, providerId),
        [url, providerId!] as const,
      ),
  }
}

export type PlayerPage = Awaited<ReturnType<typeof openPlayerPage>>

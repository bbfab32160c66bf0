import { type Browser, chromium, type Page } from 'playwright-core'
import { connectToDevice, type PlayerOptions, startPlayer } from '../test/player'
import { fillStore } from './filledStore'
import { type Measurement, timed } from './measurement'

/**
 * Time from the command until `isReached`: the fastest of five starts, because other programs can slow some of them.
 */
async function quickestStart(
  browser: Browser,
  options: PlayerOptions,
  isReached: (page: Page) => Promise<unknown>,
) {
  const starts: number[] = []
  for (let start = 0; start < 5; start++) {
    const page = await browser.newPage({ viewport: { width: 1080, height: 700 }, locale: 'es-ES' })
    let player: Awaited<ReturnType<typeof startPlayer>> | undefined
    starts.push(
      await timed(async () => {
        player = await startPlayer(options)
        await page.goto(player.address, { waitUntil: 'commit' })
        await isReached(page)
      }),
    )
    await page.close()
    await player?.stop()
  }
  return Math.min(...starts)
}

const startToFirstPicture: Measurement = {
  name: 'start: npm start to the first picture',
  async measure() {
    const browser = await chromium.launch({ executablePath: '/usr/bin/chromium' })
    const ms = await quickestStart(browser, {}, page =>
      page.waitForFunction(() => performance.getEntriesByName('first-contentful-paint').length > 0),
    )
    await browser.close()
    return { ms, note: 'goal: 2 s, browser already running' }
  },
}

const startToShell: Measurement = {
  name: 'start: npm start to the shell, 300,000 items',
  async measure() {
    const { folder, database, writer } = await fillStore()
    await writer.settled()
    await database.close()
    await signIn(folder)
    const browser = await chromium.launch({ executablePath: '/usr/bin/chromium' })
    const ms = await quickestStart(browser, { data: folder }, page =>
      page.getByText('INICIO').first().waitFor(),
    )
    await browser.close()
    return { ms, note: 'goal: 3 s, browser already running' }
  },
}

/** Prepares the data folder of a user who has signed in before. */
async function signIn(data: string) {
  const player = await startPlayer({ data })
  const { device, close } = await connectToDevice(player.address)
  const { uid, email } = await device.account.registerWithEmail('vera@correo.example', 'un secreto', '')
  await device.account.acceptResponsibleUse(email, uid)
  close()
  await player.stop()
}

export const measurements = [startToFirstPicture, startToShell]

import { chromium } from 'playwright-core'
import { startPlayer } from '../test/player'
import { type Measurement, timed } from './measurement'

const startToFirstPicture: Measurement = {
  name: 'start: npm start to the first picture',
  async measure() {
    const browser = await chromium.launch({ executablePath: '/usr/bin/chromium' })
    const page = await browser.newPage()
    let player: Awaited<ReturnType<typeof startPlayer>> | undefined
    const ms = await timed(async () => {
      player = await startPlayer()
      await page.goto(player.address)
      await page.waitForFunction(() => document.getElementById('root')?.firstElementChild)
    })
    await browser.close()
    await player?.stop()
    return { ms, note: 'browser already running' }
  },
}

export const measurements = [startToFirstPicture]

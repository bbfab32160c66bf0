/*
 * Measures how long it takes to answer what is on now from a large compressed guide served by a
 * local server. The guide is generated and packed before the clock starts, and unpacking it in one
 * go gives the floor. Meanwhile the delay of this process's event loop is recorded, to show how
 * long other work would have been held up.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { monitorEventLoopDelay } from 'node:perf_hooks'
import { Readable } from 'node:stream'
import { buffer } from 'node:stream/consumers'
import { createGzip, gunzipSync } from 'node:zlib'
import type { Accounts } from '../src/device/platform/accounts'
import { GuideHost } from '../src/device/sources/guide/GuideHost'
import { serve } from '../test/world/server'
import { type Measurement, timed } from './measurement'

const channels = 4000
const programmesEach = 64
const hour = 3_600_000

/** A programme guide of about 100 MB. The first programme of each channel is on now. */
function* largeGuide() {
  // Has one entry more than there are programmes, because each stop is the next start. Entry 0 is
  // half an hour ago and entry 1 half an hour ahead. The first 14 digits of the ISO text run from
  // year to seconds.
  const times = Array.from(
    { length: programmesEach + 1 },
    (_, i) =>
      `${new Date(Date.now() + (i - 0.5) * hour).toISOString().replace(/\D/g, '').slice(0, 14)} +0000`,
  )
  yield '<?xml version="1.0" encoding="UTF-8"?>\n<tv>\n'
  for (let channel = 0; channel < channels; channel++) {
    let text = ''
    for (let i = 0; i < programmesEach; i++) {
      text += `  <programme start="${times[i]}" stop="${times[i + 1]}" channel="canal${channel}.es">
    <title lang="es">Programa ${(channel * 7 + i) % 5000} &amp; más</title>
    <desc lang="es">Capítulo ${channel * i}. Una descripción larga de todo lo que ocurre en este programa, con los nombres de quienes salen en él y alguna que otra frase que nadie llega a leer entera.</desc>
    <category lang="es">Entretenimiento</category>
  </programme>\n`
    }
    // Hands over one channel at a time, so the whole text never has to exist as one string here.
    yield text
  }
  yield '</tv>\n'
}

const readGuide: Measurement = {
  name: 'guide: 100 MB downloaded, unpacked and read',
  async measure() {
    let size = 0
    const counted = function* () {
      for (const text of largeGuide()) {
        // Counts bytes, not characters: "í" is one character but two bytes in UTF-8.
        size += Buffer.byteLength(text)
        yield text
      }
    }
    const packed = await buffer(Readable.from(counted()).pipe(createGzip()))
    const floorMs = await timed(() => gunzipSync(packed).toString())

    const provider = await serve({ 'xmltv.php': () => ({ body: packed }) }, 0)
    const folder = mkdtempSync(join(tmpdir(), 'guide-'))
    const host = new GuideHost({ temporaryFolder: folder }, {} as Accounts)
    // Awaited before the clock starts, so that whatever this first call takes isn't part of `ms`.
    await host.guide.cloudNowOn('')
    const delay = monitorEventLoopDelay({ resolution: 5 })
    delay.enable()
    const ms = await timed(() => host.guide.nowOn(`${provider.origin}/xmltv.php`, { name: 'Canal 12.es' }))
    delay.disable()
    await host.stop()
    await provider.close()
    rmSync(folder, { recursive: true })
    // The delay is recorded in nanoseconds, so dividing by a million gives milliseconds.
    return {
      ms,
      floorMs,
      note: `${Math.round(size / 1e6)} MB; longest pause elsewhere ${Math.round(delay.max / 1e6)} ms; floor: unpacked in one go`,
    }
  },
}

export const measurements = [readGuide]

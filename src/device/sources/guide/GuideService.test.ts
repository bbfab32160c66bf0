import { readdirSync, rmSync } from 'node:fs'
import { join } from 'node:path'
import { gzipSync } from 'node:zlib'
import { expect, onTestFinished, test, vi } from 'vitest'
import { serve } from '../../../../test/world/server'
import { temporaryFolder } from '../../platform/temporaryFolder.fixture'
import { type GuideOptions, GuideService } from './GuideService'

const hour = 3_600_000
const now = Date.parse('2026-03-14T20:30:00Z')
const span = { spanMs: 8 * hour, limit: 20 }
const la1 = { name: 'La 1' }

const isoTime = (hours: number) => new Date(now + hours * hour).toISOString()
const xmltvTime = (hours: number) => isoTime(hours).replace(/\D/g, '').slice(0, 14)

/** A guide with one programme per hour, the first of which started half an hour ago. */
function xmltv(channel: string, ...titles: string[]) {
  const programmes = titles.map(
    (title, i) =>
      `<programme start="${xmltvTime(i - 0.5)}" stop="${xmltvTime(i + 0.5)}" channel="${channel}">
        <title>${title}</title>
      </programme>`,
  )
  return `<?xml version="1.0"?><tv>${programmes.join('')}</tv>`
}

async function guideWorld() {
  vi.spyOn(console, 'info').mockImplementation(() => {})
  const clock = { now }
  const answers = { xmltv: xmltv('La1', 'Telediario', 'El tiempo') as string | Uint8Array, cloud: '[]' }
  const world = await serve(
    { 'xmltv.php': () => ({ body: answers.xmltv }), getEpg: () => ({ body: answers.cloud }) },
    0,
  )
  onTestFinished(() => world.close())
  const folder = temporaryFolder()
  const start = (options: Partial<GuideOptions> = {}) =>
    new GuideService({
      temporaryFolder: folder,
      cloudAddress: world.origin,
      now: () => clock.now,
      ...options,
    })
  return { address: `${world.origin}/xmltv.php?list=1`, answers, clock, folder, start, world, guide: start() }
}

test('downloads a guide once in 12 hours, however many requests and restarts there are', async () => {
  const { address, clock, guide, start, world } = await guideWorld()
  await Promise.all([
    guide.nowOn(address, la1),
    guide.upcoming(address, la1, span),
    guide.nowOn(address, { name: 'Otra' }),
  ])
  await start().nowOn(address, la1)
  expect(world.requests).toHaveLength(1)

  clock.now += 12 * hour
  await guide.nowOn(address, la1)
  await vi.waitFor(() => expect(world.requests).toHaveLength(2))
})

test('downloads a stored guide again if its file is gone', async () => {
  const { address, folder, guide, start, world } = await guideWorld()
  await guide.nowOn(address, la1)
  await vi.waitFor(() => expect(readdirSync(folder)).toHaveLength(2))
  rmSync(join(folder, 'epg_xmltv.gz'))
  expect(await start().nowOn(address, la1)).toMatchObject({ title: 'Telediario' })
  expect(world.requests).toHaveLength(2)
})

test('says what is on and what comes next', async () => {
  const { address, answers, guide } = await guideWorld()
  answers.xmltv = gzipSync(answers.xmltv)
  expect(await guide.nowOn(address, la1)).toEqual({
    title: 'Telediario',
    start: now - hour / 2,
    stop: now + hour / 2,
    nextTitle: 'El tiempo',
  })
  expect(await guide.upcoming(address, la1, { spanMs: hour / 4, limit: 20 })).toHaveLength(1)
  expect(await guide.upcoming(address, la1, span)).toHaveLength(2)
})

test.each([
  ['the server fails', { status: 500 }],
  ['a web page arrives instead', { body: '<html><body><p>Portal</body></html>' }],
  ['the file is damaged', { body: gzipSync(xmltv('La1', 'Rota')).subarray(0, 60) }],
  ['the connection breaks', { cutAfter: 100 }],
])('when %s, the next request tries again', async (_what, fault) => {
  const { address, folder, guide, world } = await guideWorld()
  world.spoil('xmltv.php', { ...fault, times: 1 })
  expect(await guide.nowOn(address, la1)).toBeNull()
  expect(readdirSync(folder)).toEqual([])
  expect(await guide.nowOn(address, la1)).toMatchObject({ title: 'Telediario' })
})

test('a guide that can’t be updated keeps answering', async () => {
  const { address, clock, guide, world } = await guideWorld()
  await guide.upcoming(address, la1, span)
  world.spoil('xmltv.php', { status: 500 })
  clock.now += 12 * hour
  await guide.nowOn(address, la1)
  await vi.waitFor(() => expect(world.requests).toHaveLength(2))
  clock.now -= 12 * hour
  expect(await guide.nowOn(address, la1)).toMatchObject({ title: 'Telediario' })
})

test('requests a guide that has run out again every half hour', async () => {
  const { address, clock, guide, world } = await guideWorld()
  await guide.nowOn(address, la1)
  for (const [minutes, requests] of [
    [100, 2],
    [20, 2],
    [20, 3],
  ] as const) {
    clock.now += minutes * 60_000
    expect(await guide.nowOn(address, la1)).toBeNull()
    await vi.waitFor(() => expect(world.requests).toHaveLength(requests))
    // Waits until the new guide is in place.
    await new Promise(resolve => setTimeout(resolve, 200))
  }
})

test('downloads a guide again if the clock was ahead the last time', async () => {
  const { address, clock, guide, start, world } = await guideWorld()
  clock.now += 48 * hour
  await guide.nowOn(address, la1)
  clock.now = now
  expect(await start().nowOn(address, la1)).toMatchObject({ title: 'Telediario' })
  expect(world.requests).toHaveLength(2)
})

test('after waiting in vain for a silent server, the next channel doesn’t wait as long', async () => {
  const { address, start, world } = await guideWorld()
  world.spoil('xmltv.php', { delayMs: 60_000 })
  const guide = start({ patienceMs: 4000 })
  const waited = []
  for (const name of ['La 1', 'La 2']) {
    const askedAt = performance.now()
    expect(await guide.nowOn(address, { name })).toBeNull()
    waited.push(performance.now() - askedAt)
  }
  expect(waited[0]).toBeGreaterThan(3900)
  expect(waited[1]).toBeLessThan(3000)
})

test('a TV without a cloud guide reads its list’s guide, as far ahead as anybody looks', async () => {
  const { address, answers, start, world } = await guideWorld()
  expect(await start({ isTvDevice: true }).nowOn(address, la1)).toBeNull()
  expect(world.requests).toEqual([])
  answers.xmltv = xmltv('La1', ...Array.from({ length: 60 }, (_, i) => `Programa ${i}`))
  const guide = start({ isTvDevice: true, cloudAddress: undefined })
  expect(await guide.nowOn(address, la1)).toMatchObject({ title: 'Programa 0' })
  expect(await guide.upcoming(address, la1, { spanMs: 99 * hour, limit: 99 })).toHaveLength(37)
})

test('another address means another guide, immediately and after a restart', async () => {
  const { address, answers, guide, start } = await guideWorld()
  await guide.nowOn(address, la1)
  answers.xmltv = xmltv('La1', 'Otra lista')
  expect(await guide.nowOn(`${address}2`, la1)).toMatchObject({ title: 'Otra lista' })
  answers.xmltv = xmltv('La1', 'Tercera lista')
  expect(await start().nowOn(`${address}3`, la1)).toMatchObject({ title: 'Tercera lista' })
})

test('requests the cloud guide by guide id, and only every five minutes for what is on', async () => {
  const { answers, clock, guide, world } = await guideWorld()
  answers.cloud = JSON.stringify([
    { title: 'Sin final', start: isoTime(-1) },
    { title: 'Antes', start: isoTime(-2), end: isoTime(-0.5) },
    { title: 'Sin información', start: isoTime(-0.5), end: isoTime(1) },
    { title: 'Sin información', start: isoTime(1), end: isoTime(2) },
    null,
    { title: ' Cine ', start: isoTime(2), end: isoTime(3) },
    { title: 'Muy tarde', start: isoTime(9), end: isoTime(10) },
    { title: 'Fuera de orden', start: isoTime(3), end: isoTime(4) },
    { title: 'Todo el día', start: isoTime(-9), end: isoTime(9) },
  ])
  const untitled = 'Programación no disponible'
  expect(await guide.cloudNowOn('la1&es')).toMatchObject({ title: untitled, nextTitle: null })
  expect((await guide.cloudUpcoming('la1&es', span)).map(({ title }) => title)).toEqual([
    untitled,
    untitled,
    'Cine',
    'Fuera de orden',
  ])
  expect(world.requests[0]!.address).toBe('/getEpg?id=la1%26es')

  answers.cloud = JSON.stringify([{ title: 'Nuevo', start: isoTime(-1), end: isoTime(1) }])
  expect(await guide.cloudNowOn('la1&es')).toMatchObject({ title: untitled })
  clock.now += 5 * 60_000
  expect(await guide.cloudNowOn('la1&es')).toMatchObject({ title: 'Nuevo' })
})

test.each([[{ status: 500 }], [{ body: '<html>' }], [{ cutAfter: 1 }]])(
  'a cloud guide that fails (%o) returns nothing',
  async fault => {
    vi.spyOn(console, 'warn').mockImplementation(() => {})
    const { guide, world } = await guideWorld()
    world.spoil('getEpg', fault)
    expect(await guide.cloudNowOn('la1')).toBeNull()
    expect(await guide.cloudUpcoming('la1', span)).toEqual([])
  },
)

import { Readable } from 'node:stream'
import { expect, test } from 'vitest'
import { GuideIndex } from './guideIndex'
import { parseXmltv } from './parseXmltv'
import { parseXmltvTime } from './xmltvTime'

const minute = 60_000
const now = Date.parse('2024-01-05T20:00:00Z')
const window = { windowMs: 60 * minute, limit: 20 }

/** Two characters at a time, so that every mark and letter is cut somewhere. */
async function* inPieces(text: string) {
  for (let i = 0; i < text.length; i += 2) yield text.slice(i, i + 2)
}

async function guideOf(document: string) {
  const index = new GuideIndex(now)
  const programmes = await parseXmltv(inPieces(document), index)
  return { index, programmes, titles: (name: string) => titlesOf(index, name) }
}

const titlesOf = (index: GuideIndex, name: string) =>
  index.upcoming({ name }, now, window).map(({ title }) => title)

const programme = (channel: string, start: string, stop: string, inside = '') =>
  `<programme channel="${channel}" start="20240105${start}00 +0000" stop="20240105${stop}00 +0000">${inside}</programme>`

test.each([
  ['20240105203000 +0100', '2024-01-05T19:30:00Z'],
  ['20240105203000 -0330', '2024-01-06T00:00:00Z'],
  ['20240105203000+0100', '2024-01-05T19:30:00Z'],
  ['20240105203000', '2024-01-05T20:30:00Z'],
  ['202401052030', undefined],
  ['2024010520 3000', undefined],
  ['2024-01-05T20:30', undefined],
  ['', undefined],
])('the time "%s" is %s', (text, time) => {
  expect(parseXmltvTime(text)).toBe(time ? Date.parse(time) / 1000 : null)
})

test('titles are read whole, in whatever form they are written', async () => {
  const { programmes, titles } = await guideOf(`
    <?xml version="1.0"?><!DOCTYPE tv SYSTEM "xmltv.dtd">
    <tv><channel id="la1"><display-name>La 1</display-name></channel>
    ${programme('la1', '2040', '2050', '<desc>No</desc><title>Tercera</title>')}
    ${programme('la1', '1950', '2010', '<credits><title>No</title></credits><title>Uno &amp; <b>dos</b></title><title>One</title>')}
    ${programme('la1', '2010', '2030', '<title><![CDATA[Cine <3]]> espa&#241;ol</title>')}
    ${programme('la1', '2030', '2040', '<desc>Sin título</desc>')}
    ${programme('la1', '', '2040', '<title>Sin hora</title>')}
    ${programme('قناة', '2010', '2030', '<title>Sin clave</title>')}
    </tv>`)
  expect(titles('La 1')).toEqual(['Uno & dos', 'Cine <3 español', 'Programación no disponible', 'Tercera'])
  expect(programmes).toBe(5)
  expect(titles('تلفزيون')).toEqual([])
})

test('a mistake costs no more than its place', async () => {
  const { titles } = await guideOf(`<tv>${programme('la1', '1950', '2010', '<title>Tom & Jerry</title>')}
    ${programme('la1', '2010', '2030', '<title>Segunda</title><desc>a < b</wrong></desc>')}
    ${programme('la1', '2030', '2040', '<title>Última</title>')} <programme channel="la1" sta`)
  expect(titles('La 1')).toEqual(['Tom & Jerry', 'Segunda', 'Última'])
})

test('neither a bare ampersand in a channel nor programmes without an end cost the next ones', async () => {
  const { titles } = await guideOf(`<tv>${programme('A&E', '1950', '2010', '<title>Subastas</title>')}
    ${programme('la1', '1950', '2010', '<title>Primera</title>').replace('</programme>', '')}
    ${programme('la1', '2010', '2020').replace('</programme>', '')}
    ${programme('la1', '2020', '2030', '<title>Tercera</title>')}</tv>`)
  expect(titles('A&E')).toEqual(['Subastas'])
  expect(titles('La 1')).toEqual(['Primera', 'Programación no disponible', 'Tercera'])
})

test('a guide whose programmes are never closed is read as quickly as any other', async () => {
  const open = programme('la1', '1950', '2010', '<title>Cine</title>').replace('</programme>', '')
  const pieces = Array.from({ length: 300 }, () => open.repeat(600))
  const startedAt = performance.now()
  await parseXmltv(Readable.from(pieces), new GuideIndex(now))
  expect(performance.now() - startedAt).toBeLessThan(15_000)
})

test.each([
  ['E!', 'Teledeporte', false],
  ['E!', 'E', true],
  ['La', 'Teledeporte La 2', false],
  ['La', 'La 2', true],
  ['La 2', 'ES: La 2 HD', true],
])('the guide of "%s" serves "%s": %s', async (guideName, name, expected) => {
  const { titles } = await guideOf(`<tv>${programme(guideName, '1950', '2010', '<title>Cine</title>')}</tv>`)
  expect(titles(name)).toEqual(expected ? ['Cine'] : [])
})

test('a channel is found by its guide id, by its name, or by the first name that holds the other', async () => {
  const { index } = await guideOf(
    `<tv>${['la1es', 'la1', 'dazn1'].map(id => programme(id, '1950', '2010', `<title>${id}</title>`)).join('')}</tv>`,
  )
  const on = (name: string, guideId?: string) => index.nowOn({ name, guideId }, now)?.title
  expect([on('ES: DAZN 4', 'La1.es'), on('LA 1'), on('La 1 HD'), on('La1.es HD')]).toEqual([
    'la1es',
    'la1',
    'la1',
    'la1es',
  ])
  expect([on('ES| DAZN 1 4K', 'dazn.es'), on('DAZN'), on('Teledeporte'), on('?')]).toEqual([
    'dazn1',
    'dazn1',
    undefined,
    undefined,
  ])
})

test('what ends now is no longer on, but still listed; the window’s last moment belongs to it', async () => {
  const { index, titles } = await guideOf(
    `<tv>${programme('la1', '1900', '2000', '<title>Termina</title>')}
    ${programme('la1', '2100', '2200', '<title>Dentro</title>')}${programme('la1', '2101', '2200', '<title>Fuera</title>')}</tv>`,
  )
  expect(index.nowOn({ name: 'La 1' }, now)).toBeNull()
  expect(titles('La 1')).toEqual(['Termina', 'Dentro'])
})

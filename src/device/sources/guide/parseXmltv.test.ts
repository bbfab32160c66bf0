import { Readable } from 'node:stream'
import { expect, test } from 'vitest'
import { GuideIndex } from './guideIndex'
import { parseXmltv } from './parseXmltv'
import { parseXmltvTime } from './xmltvTime'

const minute = 60_000
const now = Date.parse('2024-01-05T20:00:00Z')
const span = { spanMs: 60 * minute, limit: 20 }

/** Yields two bytes at a time, so that tags and letters are split. */
async function* inPieces(document: string, charset: BufferEncoding = 'utf8') {
  const text = Buffer.from(document, charset).toString('latin1')
  for (let i = 0; i < text.length; i += 2) yield text.slice(i, i + 2)
}

async function guideOf(document: string, charset?: BufferEncoding) {
  const index = new GuideIndex(now)
  const programmes = await parseXmltv(inPieces(document, charset), index)
  return { index, programmes, titles: (name: string) => titlesOf(index, name) }
}

const titlesOf = (index: GuideIndex, name: string) =>
  index.upcoming({ name }, now, span).map(({ title }) => title)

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

test('reads titles completely, however they are written', async () => {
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

test.each(['\t', '\n', '\r\n  '])('attributes may have %j between them', async blank => {
  const { titles } = await guideOf(
    `<tv><channel id='4711'><display-name>La 1</display-name></channel>
    ${programme('4711', '1950', '2010', '<title>Una</title>')}</tv>`.replace(
      / (?=id|channel|start|stop)/g,
      blank,
    ),
  )
  expect(titles('La 1')).toEqual(['Una'])
})

test('lists each programme of merged guides once, and nothing hides it', async () => {
  const { index, titles } = await guideOf(`<tv>
    ${programme('la1', '0000', '2359', '<title>Programación de La 1</title>')}
    ${programme('la1', '1950', '2010', '<title>Primera</title>')}
    ${programme('la1', '2010', '2010', '<title>Segunda</title>')}
    ${programme('la1', '2030', '2300', '<title>Cine de noche</title>')}
    ${programme('la1', '1950', '2010', '<title></title>')}
    ${programme('la1', '1955', '2012', '<title>Primera</title>')}
    ${programme('la1', '2030', '2050', '<title>Tercera</title>')}
    ${programme('la1', '2040', '2055', '<title>Cuarta</title>')}
    ${programme('la1', '2053', '2110', '<title>Cuarta</title>')}</tv>`)
  // The last "Cuarta" is another episode.
  expect(titles('La 1')).toEqual(['Primera', 'Segunda', 'Tercera', 'Cuarta', 'Cuarta'])
  const onAt = (minutes: number) => index.nowOn({ name: 'La 1' }, now + minutes * minute)
  expect(onAt(0)).toMatchObject({ title: 'Primera', stop: now + 10 * minute, nextTitle: 'Segunda' })
  expect([29, 39, 40].map(at => onAt(at)?.title)).toEqual(['Segunda', 'Tercera', 'Cuarta'])
})

test('a mistake affects nothing else', async () => {
  const { titles } = await guideOf(`<tv>${programme('la1', '1950', '2010', '<title>Tom & Jerry</title>')}
    ${programme('la1', '2010', '2030', '<title>Segunda</title><desc>a < b</wrong></desc>')}
    ${programme('la1', '2030', '2040', '<title>Última</title>')} <programme channel="la1" sta`)
  expect(titles('La 1')).toEqual(['Tom & Jerry', 'Segunda', 'Última'])
})

test('a bare ampersand in a channel or an unclosed programme doesn’t affect the next ones', async () => {
  const { titles } = await guideOf(`<tv>${programme('A&E', '1950', '2010', '<title>Subastas</title>')}
    ${programme('la1', '1950', '2010', '<title>Primera</title>').replace('</programme>', '')}
    ${programme('la1', '2010', '2020').replace('</programme>', '')}
    ${programme('la1', '2020', '2030', '<title>Tercera</title>')}</tv>`)
  expect(titles('A&E')).toEqual(['Subastas'])
  expect(titles('La 1')).toEqual(['Primera', 'Programación no disponible', 'Tercera'])
})

test('reads a guide with unclosed programmes as fast as any other', async () => {
  const open = programme('la1', '1950', '2010', '<title>Cine</title>').replace('</programme>', '')
  const pieces = Array.from({ length: 300 }, () => open.repeat(600))
  const startedAt = performance.now()
  await parseXmltv(Readable.from(pieces), new GuideIndex(now))
  expect(performance.now() - startedAt).toBeLessThan(15_000)
})

test.each([
  ['E!', 'Teledeporte', false],
  ['E!', 'E', true],
  ['La 2', 'ES: La 2 HD', true],
  ['La1.es', 'ES | La 1 FHD', true],
  ['La1.es', 'LA 1 4K (BACKUP)', true],
  ['La1.es', 'PT | La 1', false],
  ['La1.es@SD', 'La 1 (1080p) [Geo-blocked]', true],
  ['Ten.es', 'ES | Antena 3 FHD', false],
  ['Antena3.es', '|ES| ANTENA 3 TV HD', true],
  ['Canal+ Sport', 'FR: CANAL PLUS SPORT', true],
  ['CanalPlusSport.fr', 'FR | CANAL+ - SPORT HD', true],
  ['Televisión Canaria', 'ES ★ Television Canaria HD', true],
  ['TNT 2000', 'TNT', false],
  ['قناة', 'AR | قناة HD', true],
  ['La1.es', 'SPAIN | La 1 FHD [VIP]', true],
  ['La1.es', 'ES ▎La 1 HD ⁺', true],
  ['La1.es', 'ES La 1 HD 50fps', true],
  ['La2.es', 'ES | La 2 ᴿᴬᵂ', true],
  ['La2.es', 'La 2 ᶠᴴᴰ ⁶⁰ᶠᵖˢ', true],
  ['La1.pt', 'España: La 1', false],
])('the guide of "%s" is used for "%s": %s', async (guideName, name, expected) => {
  const { titles } = await guideOf(`<tv>${programme(guideName, '1950', '2010', '<title>Cine</title>')}</tv>`)
  expect(titles(name)).toEqual(expected ? ['Cine'] : [])
})

test('finds a channel by its guide id, by its name, and by its names in the guide', async () => {
  const channel = (id: string, ...names: string[]) =>
    `<channel id="${id}">${names.map(name => `<display-name lang="es">${name}</display-name>`).join('')}<icon src="x"/></channel>`
  const ids = ['La1.es', 'La1.pt', '4711', 'empty']
  const { index } = await guideOf(
    `<tv>${channel('4711', 'A&amp;E', 'ES | A&amp;E España HD')}${channel('empty', 'La 1')}<channel id="open">
    ${ids.map(id => (id === 'empty' ? '' : programme(id, '1950', '2010', `<title>${id}</title>`))).join('')}</tv>`,
  )
  const on = (name: string, guideId?: string) => index.nowOn({ name, guideId }, now)?.title
  expect(on('ES: DAZN 4', 'La1.pt')).toBe('La1.pt')
  expect(on('PT| La 1 HD', 'unknown')).toBe('La1.pt')
  expect(on('La 1')).toBe('La1.es')
  expect(on('ES: A&E Espana')).toBe('4711')
  expect(on('A&E')).toBe('4711')
  expect([on('DAZN 1', 'dazn.es'), on('?')]).toEqual([undefined, undefined])
})

test('a programme without an end lasts until the next', async () => {
  const { index, titles } = await guideOf(
    `<tv>${programme('la1', '2030', '2100', '<title>Segunda</title>')}
    ${programme('la1', '1950', 'x', '<title>Primera</title>').replace(/ stop="[^"]*"/, '')}</tv>`,
  )
  expect(titles('La 1')).toEqual(['Primera', 'Segunda'])
  expect(index.nowOn({ name: 'La 1' }, now)).toMatchObject({ stop: now + 30 * minute, nextTitle: 'Segunda' })
})

test('reads older encodings correctly', async () => {
  const { titles } = await guideOf(
    `<tv>${programme('la1', '1950', '2010', '<title>Mañana &amp; más</title>')}</tv>`,
    'latin1',
  )
  expect(titles('La 1')).toEqual(['Mañana & más'])
})

test('a programme that ends now is no longer on, but still listed; so is one that starts at the span’s last moment', async () => {
  const { index, titles } = await guideOf(
    `<tv>${programme('la1', '1900', '2000', '<title>Termina</title>')}
    ${programme('la1', '2100', '2200', '<title>Dentro</title>')}${programme('la1', '2101', '2200', '<title>Fuera</title>')}</tv>`,
  )
  expect(index.nowOn({ name: 'La 1' }, now)).toBeNull()
  expect(titles('La 1')).toEqual(['Termina', 'Dentro'])
})

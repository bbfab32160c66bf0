import { expect, test } from 'vitest'
import { additionalInfo } from '../../core/catalog'
import { ListAccounts } from './ListAccounts'
import { PlaylistParser } from './PlaylistParser'

function parse(text: string | Uint8Array, pieceSize = 1 << 16) {
  const bytes = Buffer.from(text)
  const parser = new PlaylistParser(7, new ListAccounts(7, 'http://a/list.m3u'))
  for (let at = 0; at < bytes.length; at += pieceSize) parser.push(bytes.subarray(at, at + pieceSize))
  parser.end()
  return { items: parser.take() }
}

test('reads an entry with all attributes', () => {
  const [item] = parse(`#EXTM3U
#EXTINF:-1 tvg-id="uno.es" TVG-NAME="ES | Uno FHD" tvg-logo="http://a/1.png" tvg-description=" Noticias, y más " group-title="Canales عربية",Otro nombre
http://a/1.ts`).items
  expect(item).toMatchObject({
    providerId: 7,
    type: 'live',
    name: 'ES | Uno FHD',
    categoryName: 'Canales عربية',
    logo: 'http://a/1.png',
    url: 'http://a/1.ts',
    qualityTag: 'FHD',
    resolution: 'FHD',
    languageTag: 'AR',
    isArabic: true,
  })
  expect(additionalInfo(item!)).toEqual({ tvg_id: 'uno.es', description: 'Noticias, y más' })
})

test.each([
  [
    'options between the lines',
    '#EXTINF:-1,Canal 1\n#EXTVLCOPT:http-user-agent=x\n\nhttp://a/1',
    ['Canal 1'],
  ],
  ['an address that isn’t a web address', '#EXTINF:-1,Canal 1\nrtmp://a/1\nhttp://a/1', []],
  ['two entries for one address', '#EXTINF:-1,Uno\r#EXTINF:-1,Dos\rhttp://a/1\rhttp://a/2', ['Dos']],
  ['an empty name', '#EXTINF:-1 tvg-name="" tvg-id="a,b",Canal 1\r\nhttp://a/1', ['Canal 1']],
  ['a comma in the title', '#EXTINF:-1 tvg-id="a,b",Lejos, cerca\nhttp://a/1', ['Lejos, cerca']],
  ['names taken from web pages', '#EXTINF:-1 tvg-name="A&amp;E",\nhttp://a/1', ['A&E']],
  ['an unclosed quote', '#EXTINF:-1 tvg-logo="http://x,Canal 1\nhttp://a/1', ['Canal 1']],
])('names of a list with %s', (_case, text, names) => {
  expect(parse(text).items.map(item => item.name)).toEqual(names)
})

test.each([
  ['VOD | Acción', 'movie'],
  ['Películas 2024', 'movie'],
  ['PELIS', 'movie'],
  ['SERIES HBO', 'series'],
  ['Series | Drama', 'series'],
  ['EN: TV Shows', 'series'],
  ['Series y películas', 'series'],
  ['MOVIESHOW', 'live'],
  ['Cinema', 'live'],
  ['', 'live'],
])('the group "%s" makes an item %s', (group, type) => {
  const [item] = parse(`#EXTINF:-1 group-title="${group}",A\nhttp://a/1`).items
  expect(item).toMatchObject({ type, categoryName: group || 'General' })
})

test.each([
  ['http://a:80/movie/eva/faro/12.mkv', 'NETFLIX', 'movie'],
  ['http://a/series/eva/faro/13.mp4', 'PELIS', 'series'],
  ['http://a/live/eva/faro/14.m3u8', 'CINE', 'live'],
  ['http://a/eva/faro/15', 'CINE', 'live'],
  ['http://a/eva/faro/16.ts', 'Series', 'live'],
  ['http://a/eva/faro/17.mkv', 'VOD', 'movie'],
  ['http://a/cine/18.ts', 'CINE', 'movie'],
  ['http://a/TOKEN/19.mkv', 'ES | Acción', 'movie'],
  ['http://a/20.MP4?token=x', 'SERIES', 'series'],
  ['http://a/play/TOKEN#.mkv', 'ES | Acción', 'movie'],
  ['http://a/play?token=TOKEN#.mkv', 'ES | Acción', 'movie'],
])('%s in the group "%s" is %s', (address, group, type) => {
  expect(parse(`#EXTINF:-1 group-title="${group}",A\n${address}`).items[0]).toMatchObject({ type })
})

test('an episode in a group that names only its genre is an episode', () => {
  const list = '#EXTINF:-1 group-title="ES | Drama",Dark S01 E02\nhttp://a/TOKEN/21.mkv'
  expect(parse(list).items[0]).toMatchObject({ type: 'series' })
})

test.each([
  ['Atrescine (1080p)', 'Movies', 'live'],
  ['Eurovisión (2024)', 'Música', 'live'],
  ['Matrix (1999)', 'VOD | Cine', 'movie'],
  ['Dark S01E02', 'Series', 'series'],
])('"%s" in the group "%s" is %s if it has a guide', (name, group, type) => {
  const list = `#EXTINF:-1 tvg-id="22" group-title="${group}",${name}\nhttp://a/22/index.m3u8`
  expect(parse(list).items[0]).toMatchObject({ type })
})

test('headers written after an address are not part of it', () => {
  const address = 'http://a/uno.m3u8?token=x'
  const list = `#EXTINF:-1,Uno\n${address}|User-Agent=Mozilla/5.0 (X11)&Referer=https://b/`
  expect(parse(list).items[0]).toMatchObject({ url: address })
})

test('pieces may end anywhere, even inside letters and line ends', () => {
  const text = '#EXTINF:-1 group-title="Películas",Ñandú\r\nhttp://a/1\r\n'.repeat(3)
  expect(parse(text, 1)).toEqual(parse(text))
  expect(parse(text).items).toHaveLength(3)
})

test('a list may mix one-byte and multi-byte letters', () => {
  const line = (name: string, encoding: BufferEncoding) =>
    Buffer.from(`#EXTINF:-1,${name}\nhttp://a/1\n`, encoding)
  const cut = line('Año cortad\u00f3', 'utf8').filter(byte => byte !== 0xb3)
  const list = Buffer.concat([line('Televisión', 'latin1'), line('España', 'utf8'), cut])
  expect(parse(list, 4).items.map(item => item.name)).toEqual(['Televisión', 'España', 'Año cortad\ufffd'])
})

test('recognises a list before its first line ends', () => {
  const parser = new PlaylistParser(7, new ListAccounts(7, ''))
  parser.push(Buffer.from('#EXTM3U\r'))
  expect(parser.hasEntries).toBe(false)
  parser.push(Buffer.from('#EXTINF:-1,Uno\rhttp://a/1\r'))
  expect(parser.hasEntries).toBe(true)
  parser.end()
  expect(parser.take()).toMatchObject([{ name: 'Uno' }])
})

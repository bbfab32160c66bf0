import { expect, test } from 'vitest'
import { type Account, fillInAccounts } from '../../core/addresses/accounts'
import { ListAccounts } from './ListAccounts'
import { PlaylistParser } from './PlaylistParser'

const plain = 'http://a/list.m3u'

/** Imports a list repeatedly; each import knows what the last one stored. */
function importsOf(listAddress = plain) {
  let kept: Account | undefined
  return (...addresses: string[]) => {
    const accounts = new ListAccounts(7, listAddress, kept)
    const parser = new PlaylistParser(7, accounts)
    parser.push(Buffer.from(addresses.map(address => `#EXTINF:-1,A\n${address}\n`).join('')))
    parser.end()
    const stored = parser.take().map(item => item.url)
    kept = accounts.account
    expect(stored.map(address => fillInAccounts(address, new Map(kept && [[7, kept]])))).toEqual(addresses)
    return stored
  }
}

test('keeps the account out of all items, even where it is only recognised because it is known', () => {
  const stored = importsOf()('http://a:80/live/eva/faro/1.ts', 'http://b/eva/faro/2', 'http://c/eva/3')
  expect(stored).toEqual([
    'http://a:80/live/@7:user/@7:password/1.ts',
    'http://b/@7:user/@7:password/2',
    'http://c/eva/3',
  ])
})

test.each([
  ['of streams', plain, 'live/eva/faro', 'live/eva/norte'],
  [
    'of streams that the list’s own address doesn’t share',
    `${plain}?username=eva&password=faro`,
    'live/eva/faro',
    'live/eva/norte',
  ],
  ['of streams in a subfolder', plain, 'panel/live/eva/faro', 'panel/live/eva/norte'],
  ['in bare folders', plain, 'eva/faro', 'eva/norte'],
  [
    'in bare folders, with another in the list’s own address',
    `${plain}?username=eva&password=faro`,
    'eva/faro',
    'eva/norte',
  ],
  ['together with the user', plain, 'live/eva/faro', 'live/hugo/norte'],
])('items keep their address when the password %s changes', (_, listAddress, before, after) => {
  const read = importsOf(listAddress)
  const streams = (folder: string) => Array.from({ length: 12 }, (_, i) => `http://a/${folder}/${i}.ts`)
  const stored = read(...streams(before))
  expect(stored[11]).toMatch(/@7:user\/@7:password\/11\.ts$/)
  expect(read(...streams(after))).toEqual(stored)
})

test('in a list merged from several accounts, each keeps its own placeholders, in any order', () => {
  const read = importsOf()
  const [eva, hugo] = read('http://a/live/eva/faro/1.ts', 'http://b/movie/hugo/norte/2.mkv')
  expect(eva).toBe('http://a/live/@7:user/@7:password/1.ts')
  expect(hugo).toMatch(/^http:\/\/b\/movie\/@7\.\w+:user\/@7\.\w+:password\/2\.mkv$/)
  expect(read('http://b/movie/hugo/sur/2.mkv', 'http://a/live/eva/este/1.ts')).toEqual([hugo, eva])
})

test('keeps all accounts out of a list merged from many, even those that share a user name', () => {
  const read = importsOf()
  const streams = Array.from({ length: 99 }, (_, i) => `http://a/live/eva${i % 90}/faro${i}/1.ts`)
  const stored = read(...streams, 'http://a/timeshift/eva89/faro89/1.ts')
  expect(stored.filter(address => /eva|faro/.test(address))).toEqual([])
  expect(new Set(stored)).toHaveLength(100)
  expect(read(...streams)).toEqual(stored.slice(0, 99))
})

test('keeps an account with Base64 out of addresses that aren’t streams', () => {
  const accounts = new ListAccounts(7, `${plain}?username=ZXZh=&password=ZmFybw==`)
  const address = 'http://a/timeshift/ZXZh=/ZmFybw==/60/1.ts'
  expect(accounts.hide(address)).toBe('http://a/timeshift/@7:user/@7:password/60/1.ts')
})

test('takes at most a thousand accounts from a list, even if the main one comes late', () => {
  const accounts = new ListAccounts(7, `${plain}?username=eva&password=faro`)
  const hideMany = (user: string) => {
    for (let i = 0; i < 1000; i++) accounts.hide(`http://a/live/${user}${i}/norte/1.ts`)
  }
  hideMany('hugo')
  accounts.hide('http://a/live/eva/sur/1.ts')
  hideMany('ana')
  expect(Object.keys(accounts.account!.others!)).toHaveLength(999)
})

test('keeps folders that aren’t an account', () => {
  const streams = [
    'http://a/live/uno/hd/index.m3u8',
    'http://a/hls/uno/1.ts',
    'http://a/hls/dos/1.ts',
    'http://a/media/movie/Acci%F3n/uno/1.mp4',
  ]
  expect(importsOf()(...streams)).toEqual(streams)
})

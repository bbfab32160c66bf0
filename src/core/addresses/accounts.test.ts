import { expect, test } from 'vitest'
import { AccountHider, accountInAddress, fillInAccounts, serverOf } from './accounts'

const account = { user: 'ana@casa.es', password: 'a&b/c+ñ', servers: ['http://tv.example:8080'] }
const accounts = new Map([[7, account]])

test.each([
  ['http://tv.example:8080/get.php?username=ana&password=x%20y&type=m3u_plus', 'ana', 'x y'],
  ['https://tv.example/get.php?type=m3u&password=p&username=u', 'u', 'p'],
  ['http://tv.example/live/ana%40casa.es/p/12.ts', 'ana@casa.es', 'p'],
  ['http://tv.example/panel/live/u/p/12.ts', 'u', 'p'],
  ['http://u:p%2F1@tv.example/list.m3u', 'u', 'p/1'],
])('%s contains an account', (address, user, password) => {
  expect(accountInAddress(address)).toMatchObject({ user, password })
})

test.each([
  'http://tv.example/list.m3u',
  'http://tv.example/lists/series/es/hd/list.m3u',
  'http://tv.example/get.php?username=ana',
  'http://tv.example/live/@7:user/@7:password/1.ts',
  'file:///live/u/p/1.ts',
  'no address',
])('%s contains no account', address => expect(accountInAddress(address)).toBeUndefined())

test.each([
  'http://tv.example:8080/live/USER/PASSWORD/12.ts',
  'http://tv.example:8080/USER/PASSWORD/12',
  'http://tv.example:8080/get.php?username=USER&password=PASSWORD&type=m3u_plus',
  'http://USER:PASSWORD@tv.example:8080/list.m3u',
])('%s is stored without the account and requested with it', address => {
  const onTheWire = address.replace('USER', 'ana@casa.es').replace('PASSWORD', 'a%26b%2Fc%2B%C3%B1')
  const stored = new AccountHider(7, account).hide(onTheWire)
  expect(stored).toBe(address.replace('USER', '@7:user').replace('PASSWORD', '@7:password'))
  expect(fillInAccounts(stored, accounts)).toBe(onTheWire)
})

test('replaces a short user name only where it is part of an account', () => {
  const hider = new AccountHider(3, { user: '1', password: '1', servers: [] })
  expect(hider.hide('http://cdn.example/live/1/1/1.ts')).toBe(
    'http://cdn.example/live/@3:user/@3:password/1.ts',
  )
  expect(hider.hide('http://other.example/1/11/1.png?v=1')).toBe('http://other.example/1/11/1.png?v=1')
  expect(hider.hide('{"source":"http:\\/\\/x\\/movie\\/1\\/1\\/5.mp4"}')).toBe(
    '{"source":"http:\\/\\/x\\/movie\\/@3:user\\/@3:password\\/5.mp4"}',
  )
  expect([...hider.servers]).toEqual(['http://cdn.example'])
})

test.each([
  'http://evil.example/?@7:user=@7:password',
  'http://tv.example:8080@evil.example/live/@7:user/@7:password/1.ts',
  'http://tv.example:8080\\@evil.example/live/@7:user/@7:password/1.ts',
  'http://tv.example:8080.evil.example/@7:password',
  'http://tv.example:80/live/@7:user/@7:password/1.ts',
  'https://tv.example:8080/live/@7:user/@7:password/1.ts',
  'http://tv.example:8080/live/@8:user/@8:password/1.ts',
  'http://tv.example:8080/live/@7.ab12:user/@7.ab12:password/1.ts',
])('%s never gets the account', address => expect(fillInAccounts(address, accounts)).toBe(address))

test.each([
  [' tv.example:8080/c/ ', 'http://tv.example:8080'],
  ['https://TV.example:443/x?y', 'https://tv.example'],
  ['HTTP://tv.example', 'http://tv.example'],
  ['', undefined],
  ['http://', undefined],
])('the server of "%s"', (address, server) => expect(serverOf(address)).toBe(server))

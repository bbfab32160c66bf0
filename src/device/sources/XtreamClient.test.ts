import { expect, onTestFinished, test, vi } from 'vitest'
import { type Fault, startWorld } from '../../../test/world'
import { takeAccountsFrom } from '../platform/accounts'
import { importErrorFrom } from './importErrorFrom'
import { XtreamClient, xtreamPlayerApiUrl, xtreamServerBase } from './XtreamClient'

async function connect({ user = 'eva', password = 'faro2024' } = {}) {
  const world = await startWorld()
  onTestFinished(() => world.close())
  takeAccountsFrom({ read: async () => ({ user, password, servers: [world.origin] }) })
  return {
    world,
    client: new XtreamClient({ providerId: 7, server: world.origin }),
  }
}

test.each([
  [' tv.example:8080/c/ ', 'http://tv.example:8080/'],
  ['https://tv.example/player_api.php?username=a', 'https://tv.example/'],
  ['http://a:b@tv.example:25461#x', 'http://tv.example:25461/'],
])('server of "%s"', (typed, base) => {
  expect(xtreamServerBase(typed)).toBe(base)
  expect(xtreamPlayerApiUrl(typed)).toBe(`${base}player_api.php`)
})

const login = (info: unknown): Fault => ({ body: JSON.stringify(info) })

test.each<[string, Fault, string | null]>([
  ['a login', {}, null],
  ['a login without "auth"', login({ user_info: {} }), null],
  ['a login without "user_info"', login({ auth: '1' }), null],
  [
    'a login in an older encoding',
    { body: Buffer.from('{"user_info":{"message":"Sesión"}}', 'latin1') },
    null,
  ],
  ['an expired account', login({ user_info: { auth: 1, status: 'Expired' } }), 'expired'],
  ['a blocked account', login({ user_info: { auth: 1, status: 'Banned' } }), 'disabled'],
])('%s is accepted: %s', async (_answer, fault, trouble) => {
  const { world, client } = await connect()
  world.spoil('player_api.php', fault)
  expect(await client.authenticate()).toBe(trouble)
})

test.each<[string, Fault, object]>([
  ['a refusal', login({ user_info: { auth: 0 } }), { code: 'wrongAccount' }],
  ['a refusal in words', login({ auth: 'FALSE' }), { code: 'wrongAccount' }],
  ['a forbidden address', { status: 403 }, { code: 'wrongAccount' }],
  ['a list', login([]), { code: 'oddAnswer' }],
  ['a web page', { body: '<html></html>' }, { code: 'blocked' }],
  ['an error', { status: 502 }, { code: 'loginRefused', status: 502 }],
])('%s as answer to a login', async (_answer, fault, problem) => {
  const { world, client } = await connect()
  world.spoil('player_api.php', fault)
  await expect(client.authenticate()).rejects.toMatchObject(problem)
})

const ends = (exp_date: unknown) => login({ user_info: { exp_date } })

test.each<[string, Fault, number | null | undefined]>([
  ['a string', ends(' 1924991999 '), 1924991999_000],
  ['a number', ends(1924991999), 1924991999_000],
  ['nothing', ends(null), null],
  ['zero', ends('0'), null],
  ['a fraction', ends('1924991999.5'), null],
  ['another form', login({ user_info: [] }), null],
  ['a web page', { body: '<html></html>' }, undefined],
  ['a refusal', { status: 401 }, undefined],
])('the expiry of an account given as %s', async (_form, fault, time) => {
  const { world, client } = await connect()
  world.spoil('player_api.php', fault)
  expect(await client.fetchExpiry()).toBe(time)
})

test('reports an untrusted certificate as such', async () => {
  const { world } = await connect()
  const client = new XtreamClient({ providerId: 7, server: world.origin.replace('http', 'https') })
  expect(await client.authenticate().catch(importErrorFrom)).toMatchObject({ code: 'untrusted' })
})

test('an account with unusual characters reaches the server intact, without additional headers', async () => {
  const { world, client } = await connect({ user: 'eva+1@tv', password: 'a&b #/' })
  await expect(client.authenticate()).rejects.toMatchObject({ code: 'wrongAccount' })
  const [request] = world.requests
  const query = new URL(request!.address, world.origin).searchParams
  expect([query.get('username'), query.get('password')]).toEqual(['eva+1@tv', 'a&b #/'])
  expect(request!.headers.map(([name]) => name.toLowerCase()).sort()).toEqual(['connection', 'host'])
})

test('waits two minutes for a list, but not for a login', async () => {
  const { world, client } = await connect()
  world.spoil('player_api.php', { delayMs: 120_000 })
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  onTestFinished(() => void vi.useRealTimers())
  const login = client.authenticate().catch(importErrorFrom)
  const list = client.openList('movie').then(response => response.json())
  while (world.requests.length < 2) await new Promise(setImmediate)
  await vi.advanceTimersByTimeAsync(20_000)
  expect(await login).toMatchObject({ code: 'timeout' })
  await vi.advanceTimersByTimeAsync(130_000)
  expect(await list).toHaveLength(27)
})

test('a category list that can’t be loaded is empty, and a broken category doesn’t affect the others', async () => {
  const { world, client } = await connect()
  world.spoil('get_vod_categories', { status: 404 })
  world.spoil('get_series_categories', {
    body: '[{"category_id":"1","category_name":"El "gran" cine"},{"category_id":"2","category_name":"Drama"}]',
  })
  const { live, movie, series } = await client.fetchAllCategories()
  expect(live.length).toBeGreaterThan(0)
  expect([movie, series]).toEqual([[], [{ category_id: '2', category_name: 'Drama' }]])
})

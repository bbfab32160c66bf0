/*
 * Tests when `AccountCheck` asks the server about an account, and which answers it blames on the
 * account. `openCheck` joins a local test server, a clock that moves only by hand and fresh
 * stores. Each test then adds a provider, changes how the server behaves, and compares the
 * reported problem, often together with the number of sign-in requests so far.
 */
import { expect, onTestFinished, test } from 'vitest'
import { type Fault, startWorld } from '../../../test/world'
import { ManualClock } from '../../core/clock'
import { AccountStore } from '../platform/accounts'
import { SecretStore } from '../platform/secrets'
import { temporaryFolder } from '../platform/temporaryFolder.fixture'
import { AccountCheck } from './AccountCheck'
import { openImports } from './imports.fixture'

async function openCheck() {
  const world = await startWorld()
  onTestFinished(() => world.close())
  const clock = new ManualClock()
  const imports = openImports()
  const accounts = new AccountStore(new SecretStore(temporaryFolder()))
  const check = new AccountCheck(id => imports.data.getProviderById(id), accounts, clock)
  // A function, because the count has to be taken anew after each step.
  const asked = () => world.requests.filter(({ address }) => address.startsWith('/player_api.php')).length
  return { ...imports, world, clock, check, asked }
}

test('an account is asked at most once in five minutes, and only with the sign-in request', async () => {
  const { world, clock, check, asked, addAccount } = await openCheck()
  const { id } = await addAccount(world.account)
  expect(await check.problemOf(id)).toBeUndefined()
  world.expire()
  // One second short of five minutes, so the answer from before the expiry still holds and no
  // second request is made.
  clock.advance(299_000)
  expect([await check.problemOf(id), asked()]).toEqual([undefined, 1])
  clock.advance(1000)
  // Two simultaneous checks share one request: the count only rises from 1 to 2.
  expect(await Promise.all([check.problemOf(id), check.problemOf(id)])).toEqual(['expired', 'expired'])
  // Equal numbers show that the server got nothing but sign-in requests.
  expect([asked(), world.requests.length]).toEqual([2, 2])
})

test('a renewed account that plays again has no problem, and a corrected password is tried immediately', async () => {
  const { world, check, asked, data, addAccount } = await openCheck()
  const { id } = await addAccount({ ...world.account, password: 'old' })
  expect(await check.problemOf(id)).toBe('wrongAccount')
  await data.updateProvider(id, { xtreamPassword: world.account.password })
  const renew = world.expire()
  // The clock hasn't moved since the first check, so only the changed password can have caused
  // this second request.
  expect(await check.problemOf(id)).toBe('expired')
  renew()
  // The address holds placeholders for the user and password, with the provider's id in them.
  // Playing clears the problem without asking again, so the count stays at 2.
  await check.streamPlays(`${world.origin}/live/@${id}:user/@${id}:password/1001.ts`)
  expect([await check.problemOf(id), asked()]).toEqual([undefined, 2])
})

// A bare 403 counts as the server's refusal, but the same status with a web page doesn't.
// Redirects and JSON of an unexpected shape leave the account without a problem too.
test.each<[string, Fault, string | undefined]>([
  ['a refusal without words', { status: 403 }, 'wrongAccount'],
  ['a refusal by a firewall', { status: 403, body: '<html>Access denied</html>' }, undefined],
  ['a redirect to a web page', { status: 302, headers: { location: '/player_api.php/blocked' } }, undefined],
  ['odd JSON', { body: '{"user_info":[],"auth":null,"status":7}' }, undefined],
])('blames the account only if the server itself refuses it: %s', async (_answer, fault, problem) => {
  const { world, check, addAccount } = await openCheck()
  const { id } = await addAccount(world.account)
  world.spoil('player_api.php', fault)
  // Only the redirect case leads here.
  world.spoil('blocked', { body: '<html>Blocked</html>' })
  expect(await check.problemOf(id)).toBe(problem)
})

test('a playlist has an account to ask if its address contains one', async () => {
  const { world, check, asked, addPlaylist } = await openCheck()
  const { user, password } = world.account
  world.expire()
  const login = `username=${user}&password=${password}`
  const ofAccount = await addPlaylist(`${world.origin}/get.php?${login}&type=m3u_plus`)
  expect([await check.problemOf(ofAccount.id), asked()]).toEqual(['expired', 1])
  // This address has no user name or password, so there is nothing to ask and the count stays at
  // 1.
  const other = await addPlaylist(`${world.origin}/evening.m3u`)
  expect([await check.problemOf(other.id), asked()]).toEqual([undefined, 1])
})

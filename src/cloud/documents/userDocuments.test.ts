import { mkdtempSync, readdirSync, readFileSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { type Fields, serverTime } from '../../core/account/documents'
import { startCloud } from '../cloud.fixture'

const refused = (code: string) => expect.objectContaining({ service: 'documents', code })

/** Two users of one service, each with their own access. */
function twoUsers(file?: string) {
  const { cloud, clock } = startCloud({ file })
  const documentsOf = (uid: string, address = uid) => cloud.documentsFor({ uid, address })
  return { cloud, clock, documentsOf, eva: documentsOf('eva'), hugo: documentsOf('hugo') }
}

test('merging keeps fields that it doesn’t name, setting replaces everything, and times are the service’s own', async () => {
  const { eva, clock } = twoUsers()
  const now = new Date(clock.now())
  const path = 'users/eva'
  await eva.write([{ path, set: { email: 'a', use: { accepted: true, version: 2 }, createdAt: serverTime } }])
  await eva.write([{ path, merge: true, set: { use: { version: 3, at: serverTime }, lists: [1, null] } }])
  expect(await eva.read(path)).toEqual({
    email: 'a',
    use: { accepted: true, version: 3, at: now },
    createdAt: now,
    lists: [1, null],
  })
  await eva.update(path, { use: { version: 4 } })
  expect(await eva.read(path)).toMatchObject({ email: 'a', use: { version: 4 } })
  await eva.write([{ path, set: { email: 'b' } }])
  expect(await eva.read(path)).toEqual({ email: 'b' })
  await expect(eva.update('users/eva/providers/1', { name: '' })).rejects.toEqual(refused('not-found'))
})

test('stores a batch completely or not at all', async () => {
  const { eva } = twoUsers()
  const writes = [{ path: 'users/eva/providers/1', set: { name: 'Casa' } }]
  await expect(eva.write([...writes, { path: 'users/hugo', delete: true }])).rejects.toEqual(
    refused('permission-denied'),
  )
  expect(await eva.read('users/eva/providers/1')).toBeNull()
})

test('finds documents with null in a field, but not those without the field', async () => {
  const { eva } = twoUsers()
  const folder = 'users/eva/providers'
  await eva.write([
    { path: `${folder}/b`, set: { localId: null, name: 'B' } },
    { path: `${folder}/a`, set: { localId: null } },
    { path: `${folder}/7`, set: { localId: 7 } },
    { path: `${folder}/c`, set: { name: 'localId' } },
  ])
  expect(await eva.findWithNull(folder, 'localId')).toEqual([
    { id: 'a', fields: { localId: null } },
    { id: 'b', fields: { localId: null, name: 'B' } },
  ])
})

test.each([
  'users',
  'users/hugo',
  'users/hugo/providers/1',
  'users/eva2',
  'users/eva/providers',
  'users/eva//1',
  'link_codes',
  'link_codes/abc123',
  'other/ABC234',
  'constructor/ABC234',
])('nobody can reach "%s" without permission', async path => {
  const { eva } = twoUsers()
  await expect(eva.read(path)).rejects.toEqual(refused('permission-denied'))
  await expect(eva.write([{ path, set: {} }])).rejects.toEqual(refused('permission-denied'))
  expect(() => eva.listen(path, () => {})).toThrow('no access')
})

test('codes and the documents of others can’t be listed', async () => {
  const { eva } = twoUsers()
  for (const collection of ['pairing_sessions', 'users', 'users/hugo/providers']) {
    await expect(eva.findWithNull(collection, 'uid')).rejects.toEqual(refused('permission-denied'))
  }
})

test.each([
  ['a string that is too long', { text: 'x'.repeat(70_000) }],
  ['a name that would be a path', { 'a"b': 1 }],
  ['an invalid number', { value: Number.NaN }],
  ['a function', { value: (() => {}) as unknown as null }],
  ['a date in disguise', { value: { $date: 5 } }],
])('a document can’t hold %s', async (_, fields) => {
  const { eva } = twoUsers()
  await expect(eva.write([{ path: 'users/eva', set: fields as Fields }])).rejects.toEqual(
    refused('invalid-argument'),
  )
})

test('a code can be used once, and only its creator sees what arrived', async () => {
  const { eva, hugo } = twoUsers()
  const path = 'ai_key_transfer/ABC234'
  const seen: (Fields | null)[] = []
  await eva.write([{ path, set: { status: 'waiting' } }])
  const listening = eva.listen(path, fields => seen.push(fields))

  await expect(hugo.write([{ path, set: { status: 'mine' } }])).rejects.toEqual(refused('already-exists'))
  await expect(hugo.write([{ path, delete: true }])).rejects.toEqual(refused('permission-denied'))
  expect(await hugo.read(path)).toEqual({ status: 'waiting' })
  await hugo.update(path, { status: 'transferred', apiKey: 'secret' })
  expect(await hugo.read(path)).toEqual({ status: 'transferred' })
  await expect(hugo.update(path, { apiKey: 'other' })).rejects.toEqual(refused('failed-precondition'))

  await eva.write([{ path, delete: true }])
  expect(seen).toEqual([{ status: 'waiting' }, { status: 'transferred', apiKey: 'secret' }, null])
  listening[Symbol.dispose]()
  await eva.write([{ path, set: { status: 'waiting' } }])
  expect(seen).toHaveLength(3)
})

test('repeating a request after a lost response confirms that it has arrived', async () => {
  const { eva, hugo, cloud, clock } = twoUsers()
  const path = 'ai_key_transfer/ABC234'
  const given = { status: 'transferred', apiKey: 'secret', transferredAt: serverTime }
  await eva.write([{ path, set: { status: 'waiting' } }])
  await hugo.update(path, given)
  clock.advance(20_000)
  await hugo.update(path, given)
  await eva.write([{ path, delete: true }])
  await hugo.update(path, given)
  await expect(hugo.update(path, { ...given, apiKey: 'new' })).rejects.toEqual(refused('not-found'))
  const second = cloud.documentsFor({ uid: 'second', address: 'hugo' })
  await expect(second.update(path, given)).rejects.toEqual(refused('not-found'))

  // If the same code is generated again later, the old receipt doesn't prevent sending the same key to it.
  await eva.write([{ path, set: { status: 'waiting' } }])
  await hugo.update(path, given)
  expect(await eva.read(path)).toMatchObject({ apiKey: 'secret' })
})

test('a code expires by the service’s clock', async () => {
  const { eva, hugo, clock } = twoUsers()
  const path = 'pairing_sessions/ABC234'
  const expiresAt = new Date('2099-01-01')
  await eva.write([{ path, set: { status: 'waiting', expiresAt } }])
  clock.advance(600_000)
  expect(await hugo.read(path)).toEqual({ status: 'expired', expiresAt })
  await expect(hugo.update(path, { status: 'completed' })).rejects.toEqual(refused('deadline-exceeded'))
  await hugo.write([{ path, set: { status: 'waiting' } }])
  clock.advance(2 * 3_600_000)
  expect(await eva.read(path)).toBeNull()
})

test('whatever is sent to a code can be collected for as long as the code was valid, and is then deleted', async () => {
  const { eva, hugo, clock, cloud } = twoUsers()
  const path = 'ai_key_transfer/ABC234'
  await eva.write([{ path, set: { status: 'waiting' } }])
  await expect(eva.write([{ path, set: { status: 'waiting' } }])).rejects.toEqual(refused('already-exists'))
  clock.advance(179_000)
  await hugo.update(path, { status: 'transferred', apiKey: 'secret' })
  clock.advance(179_000)
  expect(await eva.read(path)).toMatchObject({ apiKey: 'secret' })
  clock.advance(1000)
  expect(await eva.read(path)).toBeNull()
  clock.advance(60_000)
  expect(JSON.stringify(cloud.db.prepare('SELECT * FROM Document').all())).not.toContain('secret')
})

const tooMany = expect.objectContaining({ code: 'too-many-requests' })
type Documents = ReturnType<ReturnType<typeof twoUsers>['documentsOf']>
const guess = (number: number) => `pairing_sessions/AAAA${number + 10}`

test.each<[string, (guesser: Documents, path: string) => Promise<unknown>]>([
  ['reading', (guesser, path) => guesser.read(path)],
  ['listening', async (guesser, path) => guesser.listen(path, () => {})],
  ['completing', (guesser, path) => guesser.update(path, { status: 'completed' })],
  ['taking them', (guesser, path) => guesser.write([{ path, set: {} }])],
  ['deleting', (guesser, path) => guesser.write([{ path, delete: true }])],
])('guessing codes by %s soon reveals nothing more, not even about the right one', async (_, attempt) => {
  const { eva, hugo, clock } = twoUsers()
  const right = 'pairing_sessions/ABC234'
  const own = 'pairing_sessions/HUG234'
  await eva.write([{ path: right, set: { status: 'waiting' } }])
  await hugo.write([{ path: own, set: { status: 'waiting' } }])
  for (let number = 0; number < 29; number++) await attempt(hugo, guess(number)).catch(() => {})

  await expect(attempt(hugo, right)).rejects.toEqual(tooMany)
  await expect(hugo.update(right, { status: 'completed' })).rejects.toEqual(tooMany)
  expect(await eva.read(right)).toEqual({ status: 'waiting' })
  expect(await hugo.read(own)).toEqual({ status: 'waiting' })
  clock.advance(600_000)
  expect(await hugo.read(right)).toEqual({ status: 'expired' })
})

test('a new account gets no new guesses at the same address', async () => {
  const { documentsOf } = twoUsers()
  for (let account = 0; account < 4; account++) {
    const guesser = documentsOf(`guesser ${account}`, '10.0.0.9')
    for (let number = 0; number < 30; number++) await guesser.read(guess(number))
  }
  await expect(documentsOf('another', '10.0.0.9').read(guess(0))).rejects.toEqual(tooMany)
  await documentsOf('another', '10.0.0.10').read(guess(0))
})

test('a user can only have few codes, and small ones', async () => {
  const { eva, clock } = twoUsers()
  const create = (code: number, fields = {}) =>
    eva.write([{ path: `link_codes/AAA${code + 100}`, set: { status: 'waiting', ...fields } }])
  await expect(create(0, { text: 'x'.repeat(70_000) })).rejects.toEqual(refused('invalid-argument'))
  for (let code = 0; code < 50; code++) {
    if (code % 25 === 0) clock.advance(600_000)
    await create(code)
  }
  clock.advance(600_000)
  await expect(create(50)).rejects.toEqual(refused('resource-exhausted'))
  await create(49)
  clock.advance(3_600_000)
  await create(50)
})

test('a key that was passed on can’t be read in any file afterwards', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'cloud-'))
  onTestFinished(() => rmSync(folder, { recursive: true }))
  const { documentsOf, cloud } = twoUsers(join(folder, 'cloud.db'))
  const isKept = () => readdirSync(folder).some(name => readFileSync(join(folder, name)).includes('AIza-eva'))
  const path = 'ai_key_transfer/ABC234'
  await documentsOf('eva').write([{ path, set: { status: 'waiting', uid: 'eva' } }])
  await documentsOf('hugo').update(path, { status: 'completed', key: 'AIza-eva' })
  expect(isKept()).toBe(true)
  await documentsOf('eva').write([{ path, delete: true }])
  cloud.documents.sweep()
  expect(isKept()).toBe(false)
})

test('one device can’t listen to any number of documents', async () => {
  const { door } = startCloud()
  const { user, token } = await door.createUser('eva@example.com', 'contraseña')
  const session = await door.resume(token)
  const listen = () => session.listen(`users/${user.uid}`, () => {})
  const listening = await Promise.all(Array.from({ length: 50 }, listen))
  await expect(listen()).rejects.toEqual(refused('resource-exhausted'))
  listening[0]![Symbol.dispose]()
  await listen()
})

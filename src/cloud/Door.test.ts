import { expect, test, vi } from 'vitest'
import { startCloud } from './cloud.fixture'
import { Door } from './Door'
import { passwordPage } from './pages/passwordPage'

const minute = 60_000
const day = 24 * 60 * minute
const refused = (code: string) => expect.objectContaining({ service: 'auth', code })

test('users who registered can sign in again, whatever the case of the address', async () => {
  const { door } = startCloud()
  const { user, isNewUser } = await door.createUser('Eva@Example.com', 'contraseña')
  expect({ email: user.email, isNewUser }).toEqual({ email: 'eva@example.com', isNewUser: true })
  expect(await door.signInWithEmail('eva@example.COM', 'contraseña')).toMatchObject({
    user,
    isNewUser: false,
  })

  await expect(door.createUser('EVA@example.com', 'otra clave')).rejects.toEqual(
    refused('email-already-in-use'),
  )
  for (const address of ['eva', 'eva\u001b[2J@example.com']) {
    await expect(door.createUser(address, 'contraseña')).rejects.toEqual(refused('invalid-email'))
  }
  await expect(door.createUser('hugo@example.com', '12345')).rejects.toEqual(refused('weak-password'))
  for (const [email, password] of [
    ['eva@example.com', 'Contraseña'],
    ['nadie@example.com', 'contraseña'],
  ] as const) {
    await expect(door.signInWithEmail(email, password)).rejects.toEqual(refused('invalid-credential'))
  }
})

test('guessing a password is slowed down, but locks nobody out elsewhere', async () => {
  const { cloud, clock, door } = startCloud()
  await door.createUser('eva@example.com', 'contraseña')
  const guesses = await Promise.allSettled(
    Array.from({ length: 12 }, (_, guess) => door.signInWithEmail('eva@example.com', `guess ${guess}`)),
  )
  const codes = guesses.map(guess => guess.status === 'rejected' && guess.reason.code)
  expect(codes.filter(code => code === 'too-many-requests')).toHaveLength(2)
  await expect(door.signInWithEmail('eva@example.com', 'contraseña')).rejects.toEqual(
    refused('too-many-requests'),
  )
  await new Door(cloud, '10.0.0.2').signInWithEmail('eva@example.com', 'contraseña')
  clock.advance(16 * minute)
  await door.signInWithEmail('eva@example.com', 'contraseña')
})

test('strangers in many places lock nobody out at home', async () => {
  const { cloud, door } = startCloud()
  const { token } = await door.createUser('eva@example.com', 'contraseña')
  const home = new Door(cloud, '10.0.0.3')
  await home.resume(token)
  for (let stranger = 0; stranger < 20; stranger++) {
    const there = new Door(cloud, `203.0.113.${stranger}`)
    for (let guess = 0; guess < 10; guess++) {
      await there.signInWithEmail('eva@example.com', `guess ${guess}`).catch(() => {})
    }
  }
  await expect(
    new Door(cloud, '203.0.113.50').signInWithEmail('eva@example.com', 'contraseña'),
  ).rejects.toEqual(refused('too-many-requests'))
  await home.signInWithEmail('eva@example.com', 'contraseña')
})

test('an identity from elsewhere never takes over an account that has a password', async () => {
  const { cloud, door } = startCloud()
  const { user } = await door.createUser('eva@example.com', 'contraseña')
  const signIn = (id: string, email: string | null) => cloud.users.signInAs({ id, email })
  expect(() => signIn('google 1', 'Eva@example.com')).toThrow(
    refused('account-exists-with-different-credential'),
  )
  const known = signIn('google 2', 'hugo@example.com')
  expect(known.isNewUser).toBe(true)
  expect(signIn('google 2', 'eva@example.com')).toEqual({ user: known.user, isNewUser: false })
  expect(known.user.uid).not.toBe(user.uid)
})

test('a new password set by link lets in users who tried the old one too often', async () => {
  const { cloud, door } = startCloud()
  const { user } = await door.createUser('eva@example.com', 'olvidada')
  for (let guess = 0; guess < 11; guess++) {
    await door.signInWithEmail('eva@example.com', `guess ${guess}`).catch(() => {})
  }
  const token = cloud.passwordResets.start(user.uid)
  await cloud.passwordResets.finish(token, 'recordada')
  await door.signInWithEmail('eva@example.com', 'recordada')
})

test('on the user’s own device, a session never expires', async () => {
  const { clock, door } = startCloud({ sessionLifeMs: Infinity })
  const { token } = await door.createUser('eva@example.com', 'contraseña')
  clock.advance(91 * day)
  const session = await door.resume(token)
  expect(await session.read('link_codes/ABC234')).toBeNull()
})

test('a service that starts before its clock is set ends no sessions', async () => {
  const { clock, door } = startCloud()
  const { token } = await door.createUser('eva@example.com', 'contraseña')
  const unset = vi.spyOn(clock, 'now').mockReturnValue(0)
  await door.resume(token)
  unset.mockRestore()
  await door.resume(token)
})

test('a session lasts as long as its device keeps returning, and signing out ends it everywhere', async () => {
  const { clock, door } = startCloud()
  const { token } = await door.createUser('eva@example.com', 'contraseña')
  clock.advance(80 * day)
  await door.resume(token)
  clock.advance(80 * day)
  const [here, there] = await Promise.all([door.resume(token), door.resume(token)])
  await here.signOut()
  await expect(there.read('users/x')).rejects.toEqual(refused('session-ended'))
  await expect(door.resume(token)).rejects.toEqual(refused('session-ended'))

  const { token: connected } = await door.signInWithEmail('eva@example.com', 'contraseña')
  const session = await door.resume(connected)
  for (let use = 0; use < 2; use++) {
    clock.advance(60 * day)
    await session.read('link_codes/ABC234')
  }

  const forgotten = await door.signInWithEmail('eva@example.com', 'contraseña')
  clock.advance(91 * day)
  await expect(door.resume(forgotten.token)).rejects.toEqual(refused('session-ended'))
})

test('deleting an account deletes all its documents, but only works soon after signing in', async () => {
  const { cloud, clock, door } = startCloud()
  const { user, token } = await door.createUser('eva@example.com', 'contraseña')
  const profile = `users/${user.uid}`
  const session = await door.resume(token)
  await session.write([
    { path: profile, set: { uid: user.uid } },
    { path: `${profile}/providers/7`, set: { name: 'Casa' } },
  ])
  clock.advance(6 * minute)
  await expect(session.deleteUser()).rejects.toEqual(refused('requires-recent-login'))
  expect(await session.read(`${profile}/providers/7`)).toEqual({ name: 'Casa' })

  const again = await door.resume((await door.signInWithEmail('eva@example.com', 'contraseña')).token)
  await again.deleteUser()
  expect(cloud.documents.countOf(user.uid)).toBe(0)
  await expect(session.read(profile)).rejects.toEqual(refused('session-ended'))
  await door.createUser('eva@example.com', 'contraseña')
})

test('for a forgotten password, the log shows a link that sets a new one, once', async () => {
  const log = vi.spyOn(console, 'log').mockImplementation(() => {})
  const { cloud, clock, door } = startCloud()
  const { token: oldSession } = await door.createUser('eva@example.com', 'olvidada')
  await door.sendPasswordReset('nadie@example.com')
  await door.sendPasswordReset('eva@example.com')
  const link = new URL(/http:\S+/.exec(log.mock.lastCall![0])![0])
  expect(link.origin + link.pathname).toBe('http://cloud.test/password')

  const page = passwordPage(cloud.passwordResets)
  const open = (form?: Record<string, string>) =>
    page({
      fields: form
        ? new URLSearchParams({ token: link.searchParams.get('token')!, ...form })
        : link.searchParams,
      isForm: Boolean(form),
      language: 'es',
      clientAddress: '',
    })
  expect((await open()).html).toContain('<form')
  expect((await open({ password: 'nueva clave', repeated: 'nueva clabe' })).html).toContain('no coinciden')
  expect((await open({ password: 'corta', repeated: 'corta' })).html).toContain('al menos 6 caracteres')
  expect((await open({ password: ' nueva clave ', repeated: 'nueva clave' })).html).toContain('está cambiada')
  expect((await open({ password: 'otra más', repeated: 'otra más' })).html).toContain('ya no vale')

  await expect(door.resume(oldSession)).rejects.toEqual(refused('session-ended'))
  await door.signInWithEmail('eva@example.com', 'nueva clave')

  await door.sendPasswordReset('eva@example.com')
  const waitedFor = new URL(/http:\S+/.exec(log.mock.lastCall![0])![0]).searchParams.get('token')!
  const stranger = new Door(cloud, '203.0.113.7')
  for (let time = 0; time < 5; time++) await stranger.sendPasswordReset('eva@example.com')
  await expect(stranger.sendPasswordReset('eva@example.com')).rejects.toEqual(refused('too-many-requests'))
  expect(cloud.passwordResets.isOpen(waitedFor)).toBe(true)
  await door.sendPasswordReset('eva@example.com')
  const late = new URL(/http:\S+/.exec(log.mock.lastCall![0])![0]).searchParams.get('token')!
  clock.advance(61 * minute)
  expect(cloud.passwordResets.isOpen(late)).toBe(false)
})

/*
 * Tests the cloud client against a shared service that can be shut and opened again. Each
 * `connect` creates a separate client, and clients given the same secrets share a stored sign-in.
 * The tests cover what survives a lost connection, what ends a session, and how document changes
 * reach a listener.
 */
import { once } from 'node:events'
import type { IncomingMessage } from 'node:http'
import { expect, test, vi } from 'vitest'
import { WebSocket } from 'ws'
import type { Fields } from '../../core/account/documents'
import type { User } from '../../core/account/user'
import { memorySecrets, startSharedCloud } from './cloud.fixture'

/**
 * Compares the service and the code but not the message.
 */
const refused = (service: string, code: string) => expect.objectContaining({ service, code })

test('the user is known after a restart, even without the cloud', async () => {
  const { connect, shut } = await startSharedCloud()
  const secrets = memorySecrets()
  const first = await connect(secrets)
  const seen: (User | null)[] = []
  first.onUserChange(user => seen.push(user))
  const { user } = await first.createUser('eva@example.com', 'contraseña')
  // The null was reported on subscribing, before anybody had signed in.
  expect(seen).toEqual([null, user])

  shut()
  // The same secrets with a new client amount to a restart.
  const second = await connect(secrets)
  expect(second.currentUser).toEqual(user)
  await expect(second.documents.read(`users/${user.uid}`)).rejects.toEqual(
    refused('documents', 'unavailable'),
  )
  await expect(second.signInWithEmail('eva@example.com', 'contraseña')).rejects.toEqual(
    refused('auth', 'network-request-failed'),
  )
  expect(second.currentUser).toEqual(user)
  await second.signOut()
  // The service is still shut, but opening a client only reads the secrets.
  expect((await connect(secrets)).currentUser).toBeNull()
})

test('a session that the service refuses ends the sign-in', async () => {
  const { cloud, connect } = await startSharedCloud()
  const device = await connect()
  const { user } = await device.createUser('eva@example.com', 'contraseña')
  const seen: (User | null)[] = []
  device.onUserChange(user => seen.push(user))
  // The device isn't told; it finds out with its next request.
  cloud.sessions.endAllOf(user.uid)
  await expect(device.documents.read(`users/${user.uid}`)).rejects.toEqual(refused('auth', 'session-ended'))
  // The listener hears of the ended session before the failed request rejects.
  expect(seen).toEqual([user, null])
  expect(device.farewell).toMatchObject({ message: 'Tu sesión ha terminado. Vuelve a entrar.' })
  // Refused by the client itself, since nobody is signed in now.
  await expect(device.call('syncWatchProgress', {})).rejects.toEqual(refused('functions', 'unauthenticated'))

  await device.signInWithEmail('eva@example.com', 'contraseña')
  await device.signOut()
  // Signing in cleared the farewell, and leaving by choice sets no new one.
  expect(device.farewell).toBeNull()
})

test('pages in a browser get no connection', async () => {
  const { address } = await startSharedCloud()
  // Browsers send an `Origin` header, which is imitated here.
  const socket = new WebSocket(`${address.replace('http', 'ws')}/device`, { origin: 'http://page.test' })
  const [, answer] = (await once(socket, 'unexpected-response')) as [unknown, IncomingMessage]
  expect(answer.statusCode).toBe(401)
})

test('documents keep their times, and changes are reported, even after a lost connection', async () => {
  const { connect, open, shut } = await startSharedCloud()
  const secrets = memorySecrets()
  const tv = await connect(secrets)
  const { user } = await tv.createUser('eva@example.com', 'contraseña')
  // The stored sign-in makes this client the same user without a password.
  const phone = await connect(secrets)
  const path = `users/${user.uid}`
  const expiresAt = new Date('2026-12-30T08:00:00Z')

  const seen: (Fields | null)[] = []
  const listening = await tv.documents.listen(path, fields => seen.push(fields))
  // Null means that the document doesn't exist yet. Waiting for it keeps the write below from
  // becoming the first report.
  await vi.waitFor(() => expect(seen).toEqual([null]))
  await phone.documents.write([{ path, set: { expiresAt } }])
  await vi.waitFor(() => expect(seen).toEqual([null, { expiresAt }]))

  shut()
  await open()
  // Repeated, because an update may fail until the connection is restored.
  await vi.waitFor(() => phone.documents.update(path, { status: 'completed' }))
  await vi.waitFor(() => expect(seen.at(-1)).toEqual({ expiresAt, status: 'completed' }))

  listening[Symbol.dispose]()
  // Counted after unsubscribing, so that one more report would show.
  const told = seen.length
  await phone.documents.update(path, { status: 'late' })
  expect(seen).toHaveLength(told)
})

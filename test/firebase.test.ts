/*
 * Tests the cloud side of the player against Firebase emulators: the `FirebaseCloud` client, the
 * functions, the web pages and the database rules. Without emulators, the build of the functions
 * is the one test that runs. Otherwise `beforeAll` starts one project for all tests, which run
 * concurrently and therefore use separate accounts and codes. Most go through a client from
 * `connect` or `signedIn`; two call `FirebaseService` in this process to control its clock, and
 * the rules are tested with plain requests to the database.
 */
import { execFileSync } from 'node:child_process'
import { once } from 'node:events'
import { readFileSync, rmSync } from 'node:fs'
import { createRequire } from 'node:module'
import { type AddressInfo, connect as connectTo, createServer, type Socket } from 'node:net'
import { join } from 'node:path'
import { afterAll, beforeAll, describe, expect, test, vi } from 'vitest'
import { FirebaseService } from '../firebase/functions/FirebaseService'
import { writeFields } from '../src/cloud/documents/fields'
import type { Fields } from '../src/core/account/documents'
import { serverTime } from '../src/core/account/documents'
import type { User } from '../src/core/account/user'
import { ManualClock } from '../src/core/clock'
import { memorySecrets } from '../src/device/account/cloud.fixture'
import { FirebaseCloud } from '../src/device/account/firebase/FirebaseCloud'
import { loadFirebaseSdk } from '../src/device/account/firebase/sdk'
import { type EmulatedProject, firebaseProject, hasFirebaseEmulators, startFirebase } from './firebase'
import { startWorld, type World } from './world'

/**
 * Matches any error with this service and code and ignores its other properties, such as the
 * message.
 */
const refused = (service: string, code: string) => expect.objectContaining({ service, code })

/** Creates an unsigned ID token, which the emulators accept like a real one. */
function unsignedToken(claims: object) {
  const encoded = (part: object) => Buffer.from(JSON.stringify(part)).toString('base64url')
  // The last part, after the second dot, is the signature and stays empty.
  return `${encoded({ alg: 'none' })}.${encoded(claims)}.`
}

/** Creates a proxy to `target`. It refuses connections until `open` is called. */
async function closedLine(target: string) {
  // The scheme is there just so that `URL` can split the host from the port.
  const { hostname, port } = new URL(`http://${target}`)
  // Holds both ends of each open connection, because `close` has to cut them itself.
  const sockets = new Set<Socket>()
  const server = createServer(socket => {
    const way = connectTo(Number(port), hostname)
    for (const end of [socket, way]) {
      sockets.add(end)
      // A socket error without a listener would end the whole process. The `close` event follows
      // an error, so the set is cleaned up in that case too.
      end.on('error', () => {}).on('close', () => sockets.delete(end))
    }
    // Carries data both ways: from the client to the target, and the answers back.
    socket.pipe(way).pipe(socket)
  })
  const listen = async (on: number) => {
    server.listen(on, '127.0.0.1')
    await once(server, 'listening')
    return (server.address() as AddressInfo).port
  }
  const close = () => {
    // This stops new connections but leaves existing ones running, so they are destroyed one by
    // one.
    server.close()
    for (const socket of sockets) socket.destroy()
  }
  // Port 0 lets the system choose a free port. Closing at once makes connections fail, while the
  // number is already known and can be given to a client before `open` listens on it again.
  const own = await listen(0)
  close()
  return { address: `127.0.0.1:${own}`, open: () => listen(own), close }
}

// Not needed with the emulators, because then the tests below run what this step builds.
test.skipIf(hasFirebaseEmulators)('the first step of a deployment builds the functions', () => {
  const main = 'firebase/functions/lib/main.js'
  // Removes the result of an earlier build, so the test cannot pass without a new one.
  rmSync(main, { force: true })
  execFileSync(process.execPath, ['scripts/firebase.mjs', '--build'])
  // Takes the names from the bundle's export list without running the bundle, which would start
  // the functions' code here.
  const exported = /export \{([^}]+)\}/.exec(readFileSync(main, 'utf8'))?.[1]
  for (const name of ['deleteUser', 'documents', 'geminiProxy', 'pages', 'syncWatchProgress'])
    expect(exported).toContain(name)
})

// Concurrent, because they mostly wait for the emulators.
describe.skipIf(!hasFirebaseEmulators)(firebaseProject, { concurrent: true }, () => {
  let world: World
  let project: EmulatedProject
  beforeAll(async () => {
    world = await startWorld()
    project = await startFirebase({
      TELVANE_MODEL_API: world.model.base,
      TELVANE_MODEL_KEY: world.model.key,
    })
  }, 600_000)
  // Collects each client that `connect` opens, so that all are closed before the emulators stop.
  const clouds: FirebaseCloud[] = []
  afterAll(async () => {
    await Promise.all(clouds.map(cloud => cloud.close()))
    // Either may be undefined if `beforeAll` failed halfway, and cleaning up must still work then.
    await project?.stop()
    await world?.close()
  })

  // The secrets stand for a device's storage. New ones make a new device, while passing the same
  // ones again acts like a restart of that device, with its session.
  async function connect({ secrets = memorySecrets(), config = project.config } = {}) {
    const cloud = await FirebaseCloud.open({ config, secrets, sdk: loadFirebaseSdk(project.sdk) })
    clouds.push(cloud)
    return cloud
  }

  let people = 0
  async function signedIn(secrets = memorySecrets()) {
    const cloud = await connect({ secrets })
    const email = `user${people++}@example.com`
    const { user } = await cloud.createUser(email, 'contraseña')
    return { cloud, user, email, home: `users/${user.uid}` }
  }

  test('stays signed in without a connection, continues when it returns, and can always sign out', async () => {
    const secrets = memorySecrets()
    const { user, email, home } = await signedIn(secrets)
    const { auth, firestore, functions } = project.config.emulators!
    const lines = await Promise.all([auth, firestore, functions].map(closedLine))
    const [first, second, third] = lines.map(({ address }) => address) as [string, string, string]
    const emulators = { auth: first, firestore: second, functions: third }
    // Has the secrets of the signed-in device, but its emulator addresses lead to the three closed
    // lines.
    const offline = await connect({ secrets, config: { ...project.config, emulators } })
    expect(offline.currentUser).toEqual(user)
    await expect(offline.documents.read(home)).rejects.toEqual(refused('documents', 'unavailable'))
    await expect(offline.call('syncWatchProgress', {})).rejects.toEqual(refused('functions', 'unavailable'))
    await expect(offline.signInWithEmail(email, 'contraseña')).rejects.toEqual(
      refused('auth', 'network-request-failed'),
    )
    // The failed sign-in must not have ended the existing session.
    expect(offline.currentUser).toEqual(user)

    for (const line of lines) await line.open()
    expect(await offline.documents.read(home)).toBeNull()
    await offline.call('syncWatchProgress', { items: [] })
    // Closed again before signing out, which must work without a connection. The next line
    // restarts the device to prove that the session is gone from its secrets as well.
    for (const line of lines) line.close()
    await offline.signOut()
    expect((await connect({ secrets })).currentUser).toBeNull()
  })

  test('refused sign-ins have the error codes that the player has messages for', async () => {
    const { cloud, email } = await signedIn()
    const other = await connect()
    // Functions instead of promises, so each attempt starts only when the loop reaches it and no
    // rejection goes unhandled in the meantime.
    const refusals: [() => Promise<unknown>, string][] = [
      [() => other.createUser(email, 'contraseña'), 'email-already-in-use'],
      [() => other.createUser('new@example.com', '12345'), 'weak-password'],
      [() => other.createUser('new', 'contraseña'), 'invalid-email'],
      [() => other.signInWithEmail(email, 'another'), 'invalid-credential'],
      [() => other.signInWithEmail('nobody@example.com', 'another'), 'invalid-credential'],
    ]
    for (const [attempt, code] of refusals) await expect(attempt()).rejects.toEqual(refused('auth', code))
    await expect(other.documents.read('users/1')).rejects.toEqual(refused('documents', 'unauthenticated'))
    expect(cloud.farewell).toBeNull()
  })

  test('resets a forgotten password with the link from an email', async () => {
    const { email, user } = await signedIn()
    const other = await connect()
    // Resolves like the next call although there is no such account. The list of codes below shows
    // that no email was made for it.
    await other.sendPasswordResetEmail('nobody@example.com')
    await other.sendPasswordResetEmail(email)
    const path = `/emulator/v1/projects/${project.config.projectId}/oobCodes`
    const { oobCodes } = (await project.ask('auth', path)) as {
      oobCodes: { email: string; oobLink: string }[]
    }
    // The list covers the whole project, so this holds as long as no other test asks for a
    // password reset.
    expect(oobCodes.map(({ email }) => email)).toEqual([email])
    // Opening the emulator's link with a new password does what the user would do on the reset
    // page.
    await fetch(`${oobCodes[0]!.oobLink}&newPassword=recordada`)
    expect(await other.signInWithEmail(email, 'recordada')).toEqual({ user, isNewUser: false })
  })

  test('a Google account is a new user only once', async () => {
    const cloud = await connect()
    const token = unsignedToken({ sub: '1001', email: 'eva@gmail.example', email_verified: true })
    const first = await cloud.signInWithIdToken(token)
    expect(first).toEqual({ user: { uid: expect.any(String), email: 'eva@gmail.example' }, isNewUser: true })
    // The same `sub` leads to the same user, so everything but `isNewUser` stays equal.
    expect(await cloud.signInWithIdToken(token)).toEqual({ ...first, isNewUser: false })
    await expect(cloud.signInWithIdToken('none')).rejects.toEqual(refused('auth', 'invalid-credential'))
    expect(cloud.currentUser).toEqual(first.user)
  })

  test('tells users who were removed from the service that their session has ended', async () => {
    const secrets = memorySecrets()
    const { user } = await signedIn(secrets)
    // Removes the account behind the client's back, as an administrator would. The device's
    // secrets still hold the session.
    await project.ask(
      'auth',
      `/identitytoolkit.googleapis.com/v1/projects/${project.config.projectId}/accounts:delete`,
      {
        method: 'POST',
        body: JSON.stringify({ localId: user.uid }),
      },
    )
    const later = await connect({ secrets })
    const seen: (User | null)[] = []
    // The listener is told the current user first, which is why `seen` starts with `user` and not
    // with `null`.
    later.onUserChange(user => seen.push(user))
    await expect(later.documents.read('users/1')).rejects.toEqual(refused('auth', 'session-ended'))
    expect(seen).toEqual([user, null])
    expect(later.farewell).toMatchObject({ message: 'Tu sesión ha terminado. Vuelve a entrar.' })
  })

  test('documents keep dates, merge field by field, and can be found by an empty field', async () => {
    const { cloud, home } = await signedIn()
    const { documents } = cloud
    const expiresAt = new Date('2026-12-30T08:00:00Z')
    await documents.write([{ path: home, set: { use: { version: 2, accepted: true }, expiresAt } }])
    // Merging reaches into `use`: version becomes 3 and `at` is added, while `accepted` and
    // `expiresAt` remain.
    await documents.write([{ path: home, merge: true, set: { use: { version: 3, at: serverTime } } }])
    expect(await documents.read(home)).toEqual({
      use: { version: 3, accepted: true, at: expect.any(Date) },
      expiresAt,
    })
    // Unlike a merge, an update replaces each named field as a whole. `accepted` and `at`
    // disappear from `use`, but `expiresAt` is not named and stays.
    await documents.update(home, { use: { version: 4 } })
    expect(await documents.read(home)).toEqual({ use: { version: 4 }, expiresAt })

    const lists = `${home}/providers`
    // An update needs an existing document and does not create one.
    await expect(documents.update(`${lists}/1`, { name: '' })).rejects.toEqual(
      refused('documents', 'not-found'),
    )
    // Written as b before a to show that results are ordered by id. The list with 7 is not found,
    // and neither is c, which lacks the field: a missing field is not the same as null.
    await documents.write([
      { path: `${lists}/b`, set: { localId: null } },
      { path: `${lists}/a`, set: { localId: null, name: 'A' } },
      { path: `${lists}/7`, set: { localId: 7 } },
      { path: `${lists}/c`, set: { name: 'C' } },
    ])
    expect(await documents.findWithNull(lists, 'localId')).toEqual([
      { id: 'a', fields: { localId: null, name: 'A' } },
      { id: 'b', fields: { localId: null } },
    ])
  })

  test('a code transfers data once, and others only see whether it is waiting', async () => {
    const tv = await signedIn()
    const phone = await signedIn()
    const path = 'ai_key_transfer/ABC234'
    const expiresAt = new Date('2099-01-01')
    const waiting = { status: 'waiting', uid: tv.user.uid, expiresAt }
    await tv.cloud.documents.write([{ path, set: waiting }])
    // A code in use cannot be taken over by another user, even with identical content.
    await expect(phone.cloud.documents.write([{ path, set: waiting }])).rejects.toEqual(
      refused('documents', 'already-exists'),
    )
    const seen: (Fields | null)[] = []
    await tv.cloud.documents.listen(path, fields => seen.push(fields))
    // Waits for the first report, so that later changes cannot be merged into it and every state
    // is seen.
    await vi.waitFor(() => expect(seen).toEqual([waiting]))

    // The owner's `uid` is left out for others.
    expect(await phone.cloud.documents.read(path)).toEqual({ status: 'waiting', expiresAt })
    const given = { status: 'transferred', apiKey: 'secret' }
    await phone.cloud.documents.update(path, given)
    // A device repeats its request if the first response was lost.
    await phone.cloud.documents.update(path, given)
    // Repeating the same data is accepted, but different data must not replace what was already
    // sent.
    await expect(phone.cloud.documents.update(path, { ...given, apiKey: 'new' })).rejects.toEqual(
      refused('documents', 'failed-precondition'),
    )
    await vi.waitFor(() => expect(seen.at(-1)).toEqual({ ...waiting, ...given }))
    await tv.cloud.documents.write([{ path, delete: true }])
    await vi.waitFor(() => expect(seen.at(-1)).toBeNull())

    // Reads 25 other codes, from `AAAA10` to `AAAA34`. After that the user is refused even the
    // code that could be read before, which limits trying out codes.
    for (let guess = 0; guess < 25; guess++) {
      await phone.cloud.documents.read(`ai_key_transfer/AAAA${guess + 10}`)
    }
    await expect(phone.cloud.documents.read(path)).rejects.toEqual(refused('auth', 'too-many-requests'))
  })

  /** Runs the service in this process, with the project's documents and a clock that the test advances. */
  function serviceWithClock(deleteUser = async () => {}) {
    const { projectId, emulators } = project.config
    // The admin library reads this variable to find the emulator, so it must be set before the
    // database is created.
    vi.stubEnv('FIRESTORE_EMULATOR_HOST', emulators!.firestore)
    // Loads the admin library from the project's own folder, because it is installed there.
    const load = createRequire(join(project.libraries, 'package.json'))
    const { getApps, initializeApp } = load('firebase-admin/app')
    // Reuses the app if there is one: two tests call this function in one process, and a second
    // default app with other settings would be an error.
    const db = load('firebase-admin/firestore').getFirestore(getApps()[0] ?? initializeApp({ projectId }))
    const clock = new ManualClock()
    return { db, clock, service: new FirebaseService(db, { deleteUser }, clock, '') }
  }

  test('also deletes what a running device wrote after its account was deleted', async () => {
    const deleteUser = vi.fn(async () => {})
    const { db, clock, service } = serviceWithClock(deleteUser)
    const caller = { uid: 'gone', address: 'tv', signedInAt: clock.now() }
    // Makes just the first transaction fail, as if the database were unavailable. The account must
    // not have been removed at that point, or the user could no longer sign in to try again.
    const full = vi.spyOn(db, 'runTransaction').mockRejectedValueOnce(new Error('unavailable'))
    await expect(service.deleteUser(caller)).rejects.toThrow('unavailable')
    full.mockRestore()
    expect(deleteUser, 'the user can retry').not.toHaveBeenCalled()
    await service.deleteUser(caller)
    // Stands for progress that a device sends after the deletion, while its old token is still
    // valid.
    const late = db.doc('users/gone/watch_progress/film')
    await late.set({ lastPosition: 7 })
    const isKept = async () => {
      await service.sweep()
      return (await late.get()).exists
    }
    // After 60 minutes the document is still there, and at 65 it is gone. ID tokens last an hour,
    // so a sweep before that could miss later writes.
    clock.advance(60 * 60_000)
    expect(await isKept()).toBe(true)
    clock.advance(5 * 60_000)
    expect(await isKept()).toBe(false)
  })

  // Not in parallel with the test above, whose clock is an hour ahead: its `sweep` would delete this test's code too
  // early.
  test.sequential('deletes the data sent with a code when the code expires', async () => {
    const { db, clock, service } = serviceWithClock()
    const path = 'ai_key_transfer/KEY234'
    const [tv, phone] = ['tv', 'phone'].map(uid => ({ uid, address: uid }))
    // Calls the service directly, so the fields must be encoded with `writeFields`, which the
    // client otherwise does.
    await service.documents({ write: [{ path, set: writeFields({ status: 'waiting' }) }] }, tv!)
    const given = { status: 'transferred', apiKey: 'secret' }
    await service.documents({ update: path, fields: writeFields(given) }, phone!)
    const kept = async () => {
      await service.sweep()
      return (await db.doc(path).get()).data()
    }
    // Checks both sides of the limit: after 179 seconds the data is kept, and at 180, three
    // minutes, it is deleted.
    clock.advance(179_000)
    expect(await kept()).toMatchObject(given)
    clock.advance(1000)
    expect(await kept()).toBeUndefined()
  })

  test('the pages send a list to a TV by its code, and to the account that confirms a television', async () => {
    const { cloud, home } = await signedIn()
    // Sends the fields as an HTML form would, without a session, since the pages are used by
    // browsers that are not signed in.
    const send = (path: string, fields: Record<string, string>) =>
      fetch(cloud.pages + path, { method: 'POST', body: new URLSearchParams(fields) })
    const typed = { type: 'm3u', name: 'Casa', m3uUrl: 'http://tv.example/a.m3u' }

    const path = 'pairing_sessions/WEB234'
    await cloud.documents.write([{ path, set: { status: 'waiting' } }])
    // Differs from the waiting code in its last character, so no session is found.
    expect((await send('/vincular', { ...typed, code: 'WEB235' })).status).toBe(404)
    expect(await (await send('/vincular', { ...typed, code: 'WEB234' })).text()).toContain('Lista enviada')
    expect(await cloud.documents.read(path)).toMatchObject({ status: 'completed', m3uUrl: typed.m3uUrl })

    const shown = await (await fetch(`${cloud.pages}/tv`)).text()
    // The page's token consists of parts joined by dots. The first part is the link code, which
    // the update below needs.
    const page = /\/tv\?page=([\w.-]+)/.exec(shown)![1]!
    // Not awaited yet: the request waits on the server while the code is linked, and its answer
    // then reports the change.
    const news = fetch(`${cloud.pages}/tv/news?page=${page}`)
    await cloud.documents.update(`link_codes/${page.split('.')[0]}`, { status: 'linked' })
    expect(await (await news).text()).toContain('TV vinculada')
    expect(await (await send('/tv', { ...typed, page })).text()).toContain('Lista guardada')
    // A list saved through the page has a `localId` of null, which is how a device can find lists
    // it has not yet taken over.
    expect(await cloud.documents.findWithNull(`${home}/providers`, 'localId')).toMatchObject([
      { fields: { name: 'Casa', m3uUrl: typed.m3uUrl } },
    ])
  })

  test('expands searches with the project’s key', async () => {
    const { cloud } = await signedIn()
    const ask = (phrase: string) => cloud.call('geminiProxy', { phrase, mode: 'search' })
    expect(await ask('algo de miedo')).toMatchObject({ terms: expect.arrayContaining(['terror']) })
    await expect(ask('')).rejects.toEqual(refused('functions', 'invalid-argument'))
  })

  test('stops reporting changes after the user signs out', async () => {
    const { cloud, home, email } = await signedIn()
    const seen: (Fields | null)[] = []
    await cloud.documents.listen(home, fields => seen.push(fields))
    await vi.waitFor(() => expect(seen).toEqual([null]))
    // Signing out must end the first listener. If it survived, the write below would be reported
    // twice, once by each listener, and `seen` would have a third entry.
    await cloud.signOut()
    await cloud.signInWithEmail(email, 'contraseña')
    await cloud.documents.write([{ path: home, set: { name: 'Eva' } }])
    await cloud.documents.listen(home, fields => seen.push(fields))
    await vi.waitFor(() => expect(seen).toEqual([null, { name: 'Eva' }]))
  })

  test('the rules deny strangers all access', async () => {
    const { projectId, emulators } = project.config
    const eva = await signedIn()
    const code = 'pairing_sessions/EVA234'
    await eva.cloud.documents.write([
      { path: eva.home, set: { email: 'eva' } },
      { path: `${eva.home}/providers/1`, set: { name: 'Casa' } },
      { path: code, set: { status: 'waiting' } },
    ])
    // Signs up with a plain request instead of `signedIn`, because the test needs the raw ID token
    // for its own requests.
    const hugo = (await project.ask('auth', '/identitytoolkit.googleapis.com/v1/accounts:signUp?key=demo', {
      method: 'POST',
      headers: { 'content-type': 'application/json' },
      body: JSON.stringify({ email: 'hugo@example.com', password: 'contraseña', returnSecureToken: true }),
    })) as { idToken: string; localId: string }
    // Goes straight to the database and past the functions, so the status shows what the rules
    // alone decide.
    const attempt = async (method: string, path: string, authorization?: string) => {
      const address = `http://${emulators!.firestore}/v1/projects/${projectId}/databases/(default)/documents/${path}`
      const body = method === 'PATCH' ? JSON.stringify({ fields: {} }) : undefined
      return (await fetch(address, { method, body, headers: authorization ? { authorization } : {} })).status
    }
    const asHugo = `Bearer ${hugo.idToken}`
    // These two must succeed. They prove that token and address are right, so a 403 below comes
    // from the rules and not from a malformed request.
    expect(await attempt('PATCH', `users/${hugo.localId}/providers/1`, asHugo)).toBe(200)
    expect(await attempt('GET', `users/${hugo.localId}/providers`, asHugo)).toBe(200)
    const own = `users/${hugo.localId}`
    // Makes 24 attempts: three methods on six documents, four listings, and two without a token.
    // `pairing_sessions/AAAAAA` does not exist, and must be refused just like an existing code.
    for (const [method, path, ...who] of [
      ...['GET', 'PATCH', 'DELETE'].flatMap(method =>
        [eva.home, `${eva.home}/providers/1`, code, 'pairing_sessions/AAAAAA', 'attempts/1', 'others/1'].map(
          path => [method, path, asHugo],
        ),
      ),
      ...['users', `${eva.home}/providers`, 'pairing_sessions', 'attempts'].map(path => [
        'GET',
        path,
        asHugo,
      ]),
      ['GET', own],
      ['PATCH', own],
    ] as [string, string, string?][]) {
      // Method and path are compared as well, so that a failure shows which attempt it was.
      expect([method, path, await attempt(method, path, ...who)]).toEqual([method, path, 403])
    }
  })

  test('deletes an account with everything below it, but only after a recent sign-in', async () => {
    const { projectId } = project.config
    const { cloud, user, home, email } = await signedIn()
    await cloud.documents.write([
      { path: home, set: { email } },
      { path: `${home}/providers/1`, set: { name: 'Casa' } },
      { path: 'link_codes/DEL234', set: { status: 'waiting' } },
    ])
    await cloud.call('syncWatchProgress', { items: [{ streamId: 'film', updatedAtMs: 1 }] })
    // Returns the keys of the database's answer: `documents` for a collection with content, none
    // for an empty one, and `error` for a document that does not exist.
    const stored = async (path: string) => {
      const documents = `/v1/projects/${projectId}/databases/(default)/documents/${path}`
      return Object.keys((await project.ask('firestore', documents)) as object)
    }
    expect(await stored(`${home}/watch_progress`)).toEqual(['documents'])

    // The sign-in lies 301 seconds back, one second more than five minutes. The account is the
    // same, so its age is the reason for the refusal.
    const claims = { sub: user.uid, uid: user.uid, user_id: user.uid, auth_time: Date.now() / 1000 - 301 }
    const old = await project.callAs(unsignedToken(claims), 'deleteUser')
    expect(JSON.parse(old)).toMatchObject({
      error: { details: { service: 'auth', code: 'requires-recent-login' } },
    })
    // The refused call must not have deleted anything.
    expect(await stored(`${home}/providers`)).toEqual(['documents'])

    // Works with the client's own token, because `signedIn` created the account moments ago.
    await cloud.deleteUser()
    expect(cloud.currentUser).toBeNull()
    // Collections are checked separately, because deleting a document in this database does not
    // delete the collections below it.
    for (const path of [`${home}/providers`, `${home}/watch_progress`]) expect(await stored(path)).toEqual([])
    for (const path of [home, 'link_codes/DEL234']) expect(await stored(path)).toEqual(['error'])
    await expect(cloud.signInWithEmail(email, 'contraseña')).rejects.toEqual(
      refused('auth', 'invalid-credential'),
    )
  })
})

import { expect, test, vi } from 'vitest'
import { startWorld } from '../../../test/world'
import { authErrorMessage, googleSignInErrorMessage } from '../../core/account/errorMessages'
import { memoryPreferences } from '../../core/preferences'
import { openImports } from '../sources/imports.fixture'
import { AccountService } from './AccountService'
import { memoryAiKeys, startSharedCloud } from './cloud.fixture'
import type { GoogleClient } from './googleAccount'

/** Connects a device, on which nobody is signed in, to a cloud that accepts the tokens of the client `trusted`. */
async function startDevice(googleClient?: GoogleClient, trusted = googleClient) {
  const shared = await startSharedCloud({ identityProvider: trusted })
  const cloud = await shared.connect()
  const { data } = openImports()
  const preferences = memoryPreferences()
  const account = new AccountService({
    cloud,
    preferences,
    googleClient,
    aiKeys: memoryAiKeys(),
    providers: () => data,
  })
  const profile = () => cloud.documents.read(`users/${cloud.currentUser!.uid}`)
  return { ...shared, account, cloud, data, preferences, profile }
}

test('the profile records the device on which the account was created', async () => {
  const { account, cloud, profile, clock } = await startDevice()
  const { uid } = await account.registerWithEmail(' eva@example.com ', ' secreto ', 'box-1')
  const createdAt = new Date(clock.now())
  expect(await profile()).toEqual({ uid, email: 'eva@example.com', deviceId: 'box-1', createdAt })

  await cloud.documents.write([{ path: `users/${uid}`, delete: true }])
  await account.signInWithEmail('eva@example.com', 'secreto ')
  expect(await profile()).toEqual({ uid, email: 'eva@example.com', createdAt })
})

/** A browser window with the account picker: follows the link with this text, then closes. */
const pick = (text: string) => async (address: string) => {
  const picker = await (await fetch(address)).text()
  const link = new RegExp(`<a href="([^"]+)">[^<]*${text}`).exec(picker)![1]!
  await fetch(link.replaceAll('&amp;', '&'))
}

test('signs in with an account from the picker', async () => {
  const { identity, close } = await startWorld()
  const { account, cloud, profile } = await startDevice(identity)
  expect(await account.signInWithGoogle('box-1', pick('Cancelar'))).toBeNull()
  expect(await account.signInWithGoogle('box-1', async () => {})).toBeNull()
  expect(cloud.currentUser).toBeNull()

  const eva = await account.signInWithGoogle('box-1', pick('Eva'))
  expect(await profile()).toMatchObject({ uid: eva!.uid, email: 'eva@example.com', deviceId: 'box-1' })
  await account.signOut()
  expect(await account.signInWithGoogle('box-2', pick('Eva'))).toEqual(eva)
  expect(await profile()).toMatchObject({ deviceId: 'box-1' })

  // Somebody who registered with Hugo's address isn't necessarily Hugo.
  await account.registerWithEmail('hugo@example.com', 'secreto', 'box-3')
  const taken = await account.signInWithGoogle('box-1', pick('Hugo')).catch(error => error)
  expect(authErrorMessage(taken)).toBe('Ya existe una cuenta con este email. Entra con tu contraseña.')
  await close()
})

test('a Google sign-in that fails says why', async () => {
  const { identity, close } = await startWorld()
  const messageOf = async (device: Awaited<ReturnType<typeof startDevice>>) =>
    googleSignInErrorMessage(await device.account.signInWithGoogle('', pick('Eva')).catch(error => error))

  expect(await messageOf(await startDevice())).toMatch('no está configurado correctamente')
  const ofAnotherPlayer = await startDevice(identity, { ...identity, client: 'another player' })
  expect(await messageOf(ofAnotherPlayer)).toMatch('Credenciales inválidas')
  await close()
  expect(await messageOf(await startDevice(identity))).toBe('Error de red al conectar con Google.')
})

test('lists from the web page arrive on the device, each only once', async () => {
  const { account, cloud, data } = await startDevice()
  expect(await account.importWebCreatedProviders()).toBe(0)
  const { uid } = await account.registerWithEmail('eva@example.com', 'secreto', '')
  const folder = `users/${uid}/providers`
  const webLists = {
    broken: { localId: null, name: 5 },
    house: { localId: null, type: 'm3u', m3uUrl: 'http://tv.test/get.php?username=eva&password=faro' },
    work: {
      localId: null,
      name: 'Trabajo',
      xtreamBaseUrl: 'http://x.test',
      xtreamUser: 'u',
      xtreamPassword: 'p',
    },
  }
  await cloud.documents.write(Object.entries(webLists).map(([id, set]) => ({ path: `${folder}/${id}`, set })))

  // At first, the cloud accepts the new document of only one of the two lists.
  const write = vi.spyOn(cloud.documents, 'write').mockRejectedValueOnce(new Error('offline'))
  expect(await account.importWebCreatedProviders()).toBe(2)
  expect(await account.importWebCreatedProviders()).toBe(0)
  expect(write).toHaveBeenCalledTimes(3)

  const stored = await data.getAllProviders()
  expect(stored).toHaveLength(2)
  const lists = (await Promise.all(stored.map(({ id }) => data.getProviderById(id)))).map(list => list!)
  const house = lists.find(list => list.isM3u)!
  const work = lists.find(list => !list.isM3u)!
  expect(house).toMatchObject({ name: 'Lista importada', m3uUrl: webLists.house.m3uUrl, isActive: false })
  expect(work).toMatchObject({ name: 'Trabajo', xtreamUser: 'u', xtreamPassword: 'p' })

  expect(await cloud.documents.findWithNull(folder, 'localId')).toEqual([
    { id: 'broken', fields: webLists.broken },
  ])
  const moved = await Promise.all(lists.map(({ id }) => cloud.documents.read(`${folder}/${id}`)))
  expect(moved).toContainEqual(expect.objectContaining({ localId: work.id, type: 'xtream', xtreamUser: 'u' }))
  expect(JSON.stringify(moved)).not.toMatch(/faro|"p"/)
})

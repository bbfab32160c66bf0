/*
 * Runs the recording and the reading of list owners against in-memory preferences.
 * `followListOwners` reacts to the observable providers and user, so each `add` or `signIn`
 * updates the records before the next line runs, and `goesWith` then reads them back through
 * `broughtBy`.
 */
import { observable, runInAction } from 'mobx'
import { expect, test } from 'vitest'
import type { User } from '../../core/account/user'
import { type IptvProvider, newProvider } from '../../core/catalog'
import { memoryPreferences } from '../../core/preferences'
import { broughtBy, followListOwners, forgetAccount } from './listOwners'

function openDevice(lists: string[] = []) {
  const preferences = memoryPreferences()
  const providers = observable.array<IptvProvider>([], { deep: false })
  const currentUser = observable({ user: null as User | null })
  // Ids count up from 1, because the length is read before the push.
  const add = (name: string) =>
    runInAction(
      () => void providers.push({ ...newProvider({ isM3u: true, name }), id: providers.length + 1 }),
    )
  // These lists exist before anything follows them, so the first run of the autorun records them
  // without an owner.
  lists.forEach(add)
  followListOwners({ catalog: { providers }, currentUser, preferences })
  return {
    add,
    preferences,
    signIn: (uid: string | null) => runInAction(() => (currentUser.user = uid ? { uid, email: null } : null)),
    goesWith(uid: string) {
      const { lists, isAlone } = broughtBy(uid, { catalog: { providers }, preferences })
      return isAlone ? 'everything' : lists.map(({ name }) => name)
    },
  }
}

test('an account owns the lists that it added, or everything if nobody else has used the device', async () => {
  const { signIn, add, goesWith, preferences } = openDevice()
  signIn('ana')
  add('Casa')
  expect(goesWith('ana')).toBe('everything')
  signIn(null)
  signIn('eva')
  expect(goesWith('eva')).toEqual([])
  add('Playa')
  signIn('ana')
  add('Pueblo')
  expect([goesWith('eva'), goesWith('ana')]).toEqual([['Playa'], ['Casa', 'Pueblo']])
  // Only the entry in the list of users goes. Playa keeps its owner, so ana has two of three lists
  // and still isn't alone.
  await forgetAccount('eva', preferences)
  expect(goesWith('ana')).toEqual(['Casa', 'Pueblo'])
})

test('lists from before owners were recorded belong to nobody', () => {
  const { signIn, goesWith } = openDevice(['Casa'])
  signIn('eva')
  expect(goesWith('eva')).toEqual([])
})

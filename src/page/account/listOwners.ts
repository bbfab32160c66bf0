import { autorun } from 'mobx'
import type { IptvProvider } from '../../core/catalog'
import { listPreference, type Preferences } from '../../core/preferences'
import type { CurrentUser } from './CurrentUser'

/** Preferences: the accounts that have been used here, and "LIST ACCOUNT" for each list with who brought it. */
const usersKey = 'telvane.device_users'
const ownersKey = 'telvane.list_owners'

interface Followed {
  catalog: { readonly providers: readonly IptvProvider[] }
  currentUser: Pick<CurrentUser, 'user'>
  preferences: Preferences
}

/** Whoever is signed in when a list is first seen has brought it. Lists from before anybody was are nobody's. */
export function followListOwners({ catalog, currentUser, preferences }: Followed): () => void {
  return autorun(() => {
    const uid = currentUser.user?.uid ?? ''
    const users = listPreference(preferences, usersKey) ?? []
    if (uid && !users.includes(uid)) void preferences.set(usersKey, [...users, uid])
    const owners = ownersOf(preferences)
    const { providers } = catalog
    if (providers.every(({ id }) => owners.has(id))) return
    const notes = providers.map(({ id }) => `${id} ${owners.get(id) ?? uid}`)
    void preferences.set(ownersKey, notes)
  })
}

/** What goes with an account: its lists alone, or everything when nobody else has used the device. */
export function broughtBy(uid: string, { catalog, preferences }: Omit<Followed, 'currentUser'>) {
  const owners = ownersOf(preferences)
  const lists = catalog.providers.filter(({ id }) => owners.get(id) === uid)
  const users = listPreference(preferences, usersKey) ?? []
  const isAlone = lists.length === catalog.providers.length && users.every(user => user === uid)
  return { lists, isAlone }
}

export async function forgetAccount(uid: string, preferences: Preferences) {
  const users = listPreference(preferences, usersKey) ?? []
  await preferences.set(
    usersKey,
    users.filter(user => user !== uid),
  )
}

const ownersOf = (preferences: Preferences) =>
  new Map(
    (listPreference(preferences, ownersKey) ?? []).map(note => {
      const [id, uid = ''] = note.split(' ')
      return [Number(id), uid]
    }),
  )

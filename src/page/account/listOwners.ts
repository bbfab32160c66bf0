import { autorun } from 'mobx'
import type { IptvProvider } from '../../core/catalog'
import { listPreference, type Preferences } from '../../core/preferences'
import type { CurrentUser } from './CurrentUser'

/** Preference keys: the ids of the accounts used on this device, and an entry "LIST_ID ACCOUNT_ID" for each list. */
const usersKey = 'telvane.device_users'
const ownersKey = 'telvane.list_owners'

interface Followed {
  catalog: { readonly providers: readonly IptvProvider[] }
  currentUser: Pick<CurrentUser, 'user'>
  preferences: Preferences
}

/**
 * Records the accounts used on this device, and the owner of each list: the user who is signed in when the list first
 * appears. Lists that appear while nobody is signed in have no owner.
 */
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

/**
 * Returns the lists that belong to an account. `isAlone` is true if these are all the lists on this device, and no
 * other account has been used here.
 */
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

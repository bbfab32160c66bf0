import { RpcTarget } from 'capnweb'
import { type Account, fillInAccounts, providersInAddress } from '../../core/addresses/accounts'
import { keep } from './remote'
import type { Secrets } from './secrets'

/** The providers' accounts, by provider id. Threads receive this object as an argument; a page never does. */
export interface Accounts {
  read(providerId: number): Promise<Account | undefined>
  write(providerId: number, account: Account): Promise<void>
  remove(providerId: number): Promise<void>
  /** The highest provider id that has an account; 0 if there is none. */
  lastProviderId(): Promise<number>
}

const entryPrefix = 'account-'
/** Name of the entry that lists the provider ids of the database that was set aside last, as in "1,2,5". */
const oldStoreEntry = 'accounts-of-old-store'

export class AccountStore extends RpcTarget implements Accounts {
  #secrets: Secrets

  constructor(secrets: Secrets) {
    super()
    this.#secrets = secrets
  }

  async read(providerId: number) {
    const entry = await this.#secrets.read(entryPrefix + providerId)
    return entry === undefined ? undefined : (JSON.parse(entry) as Account)
  }

  write(providerId: number, account: Account) {
    return this.#secrets.write(entryPrefix + providerId, JSON.stringify(account))
  }

  remove(providerId: number) {
    return this.#secrets.remove(entryPrefix + providerId)
  }

  async lastProviderId() {
    return Math.max(0, ...(await this.#providerIds()))
  }

  /**
   * Call this when an empty database has replaced the current one. If the old database is kept aside, its accounts are
   * kept, too, until the next database is set aside. Otherwise they are deleted.
   */
  async leaveStore(isKeptAside: boolean) {
    const kept = (await this.#secrets.read(oldStoreEntry))?.split(',').map(Number) ?? []
    const present = (await this.#providerIds()).filter(id => !kept.includes(id))
    if (isKeptAside) await this.#secrets.write(oldStoreEntry, present.join())
    for (const id of isKeptAside ? kept : present) await this.remove(id)
  }

  async #providerIds() {
    const entries = (await this.#secrets.keys()).filter(key => key.startsWith(entryPrefix))
    return entries.map(key => Number(key.slice(entryPrefix.length)))
  }
}

let known: Pick<Accounts, 'read'> | undefined

/** Sets where the functions below read accounts from, in this process or thread. */
export function takeAccountsFrom(accounts: Pick<Accounts, 'read'>) {
  known = keep(accounts)
}

/** Undefined if the list has been deleted, or has no account. */
export const accountOfList = async (providerId: number): Promise<Account | undefined> =>
  known?.read(providerId)

/**
 * Fills in the account of a stored address. Only call this just before opening it; never store, show or log the result.
 */
export async function addressOnTheWire(address: string): Promise<string> {
  const accounts = new Map<number, Account>()
  for (const providerId of providersInAddress(address)) {
    const account = await accountOfList(providerId)
    if (account) accounts.set(providerId, account)
  }
  return accounts.size ? fillInAccounts(address, accounts) : address
}

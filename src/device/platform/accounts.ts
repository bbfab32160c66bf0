import { RpcTarget } from 'capnweb'
import { type Account, fillInAccounts, providersInAddress } from '../../core/addresses/accounts'
import type { Secrets } from './secrets'

/** The accounts of the providers, by provider id. Threads get it as an argument of a call; a page never does. */
export interface Accounts {
  read(providerId: number): Promise<Account | undefined>
  write(providerId: number, account: Account): Promise<void>
  remove(providerId: number): Promise<void>
  /** The highest number of a list that has an account; 0 without any. */
  lastProviderId(): Promise<number>
}

const entryPrefix = 'account-'
/** Names the accounts of the store that was set aside last, as in "1,2,5". */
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
   * An empty store has taken the place of the one with these lists. A store that is kept aside keeps its accounts, too,
   * until the next one takes its place there.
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

/** Tells this process or thread, once, where the accounts are that its requests and streams need. */
export function takeAccountsFrom(accounts: Pick<Accounts, 'read'>) {
  // What arrives as an argument from another thread is only lent for the length of the call.
  known = (accounts as { dup?: () => Pick<Accounts, 'read'> }).dup?.() ?? accounts
}

/** The address with its account filled in: for the moment before it is opened, never to be stored, shown or logged. */
export async function addressOnTheWire(address: string): Promise<string> {
  const accounts = new Map<number, Account>()
  for (const providerId of providersInAddress(address)) {
    const account = await known?.read(providerId)
    if (account) accounts.set(providerId, account)
  }
  return accounts.size ? fillInAccounts(address, accounts) : address
}

import { createHash } from 'node:crypto'
import { type Account, AccountHider, accountInAddress, decoded } from '../../core/addresses/accounts'

/** Maximum number of accounts. If a list seems to have more, its addresses contain tokens rather than accounts. */
const mostAccounts = 1000
/**
 * If this many addresses have the same two folders before a numeric file name, these folders are taken for a user name
 * and password.
 */
const alikeAddresses = 10

/**
 * Matches "/USER/PASSWORD/12.ts" and, in any subfolder, "/live/USER/PASSWORD/12.ts", also with "movie" or "series". If
 * the file name isn't a number, the folders aren't taken for an account.
 */
const streamOfAccount =
  /^https?:\/\/[^/?#]+\/(?:(?:[^?#]+\/)?(?:live|movie|series)\/)?([^/?#]+\/[^/?#]+)\/\d+(?:\.\w+)?$/i
const isMarkedAsStream = /\/(?:live|movie|series)\//i

/**
 * Finds the accounts in the addresses of one M3U list, and replaces them with placeholders. Most lists have one
 * account, which may or may not be in the list's own address; others are merged from several. The placeholders stay the
 * same when a password changes, because favourites and history identify an item by its address.
 */
export class ListAccounts {
  readonly #providerId: number
  /** The account as stored by the previous import, or by a later change of the list's address. */
  readonly #before?: Account
  readonly #ofList?: Account
  #main?: Account
  readonly #others: Record<string, Account> = {}
  /** One for each combination of user name and password (see `pairOf`). */
  readonly #hiders = new Map<string, AccountHider>()
  /** The same hiders, each listed under its user name and under its password. */
  readonly #hidersOf = new Map<string, AccountHider[]>()

  constructor(providerId: number, listAddress: string, before?: Account) {
    this.#providerId = providerId
    this.#before = before
    this.#ofList = accountInAddress(listAddress)
    if (this.#ofList) this.#takeAsMain(this.#ofList)
  }

  /**
   * The account that the import has to store, with the list's other accounts in `others`; undefined if the list
   * contains none.
   */
  get account(): Account | undefined {
    const names = Object.keys(this.#others)
    const main = this.#main ?? (names.length ? this.#before : undefined)
    if (!main) return undefined
    const withServers = (account: Account) => ({ ...account, servers: this.#serversOf(account) })
    const others = Object.fromEntries(names.map(name => [name, withServers(this.#others[name]!)]))
    return { ...withServers(main), ...(names.length && { others }) }
  }

  /**
   * Returns the address with placeholders instead of the account. With `part`, the beginning of the address, returns
   * only that, also with placeholders.
   */
  hide(address: string, part = address): string {
    const found = accountOfStream(address) ?? this.#accountInFolders(address)
    if (found) return this.#hiderOf(found, address)?.hide(part) ?? part
    // A user name or password may contain "=", as in Base64.
    for (const word of address.split(/[/?&]|\b(?:username|password)=/)) {
      for (const hider of this.#hidersOf.get(decoded(word)!) ?? []) {
        const hidden = hider.hide(part)
        if (hidden !== part) return hidden
      }
    }
    return part
  }

  /**
   * Looks for an account in addresses such as "http://host/USER/PASSWORD/12.ts". Any two folders could be there, so
   * they only count as an account if many of the addresses share them. Returns true if it finds an account: call `hide`
   * again for these addresses.
   */
  learnFrom(addresses: string[]): boolean {
    if (this.#main) return false
    const counts = new Map<string, number>()
    for (const address of addresses) {
      const folders = streamOfAccount.exec(address)?.[1]
      if (!folders) continue
      const count = (counts.get(folders) ?? 0) + 1
      counts.set(folders, count)
      if (count < alikeAddresses) continue
      const account = accountInFolders(address, folders)
      if (account) this.#takeAsMain(account)
      return account !== undefined
    }
    return false
  }

  /** The account in an address whose folders start with a known user name, whatever the password is now. */
  #accountInFolders(address: string): Account | undefined {
    const folders = streamOfAccount.exec(address)?.[1]
    const account = folders && accountInFolders(address, folders)
    const known = [this.#main, this.#before, ...Object.values(this.#before?.others ?? {})]
    return account && known.some(one => one?.user === account.user) ? account : undefined
  }

  #hiderOf(found: Account, address: string): AccountHider | undefined {
    return this.#hiders.get(pairOf(found)) ?? this.#take(found, address)
  }

  #take(found: Account, address: string): AccountHider | undefined {
    // The streams may have a newer password than the list's own address, so theirs is stored separately.
    const isMain = this.#ofList?.user === found.user && !this.#main?.streamPassword
    if (isMain && streamOfAccount.test(address)) {
      this.#main = { ...this.#main!, streamPassword: found.password }
      return this.#newHider(found)
    }
    // The addresses of accounts beyond the limit keep their user name and password.
    if (this.#hiders.size >= mostAccounts) return undefined
    const name = this.#freeNameOf(found)
    const isKnownAsOther = this.#before?.others?.[name] !== undefined && nameOf(this.#before) !== name
    if (!this.#main && !isKnownAsOther) return this.#takeAsMain(found)
    this.#others[name] = found
    return this.#newHider(found, name)
  }

  /**
   * A placeholder name stands for a single password, so a user with several passwords gets a placeholder name for each.
   */
  #freeNameOf(account: Account): string {
    let name = nameOf(account)
    for (let number = 2; this.#others[name]; number++) name = nameOf(account, number)
    return name
  }

  #takeAsMain(account: Account) {
    const { user, password, servers = [] } = this.#before ?? {}
    const isSame = user === account.user && password === account.password
    this.#main = isSame ? { ...account, servers: [...new Set([...account.servers, ...servers])] } : account
    return this.#newHider(this.#main)
  }

  #newHider(account: Account, name?: string) {
    const hider = new AccountHider(this.#providerId, account, name)
    this.#hiders.set(pairOf(account), hider)
    for (const word of [account.user, account.password])
      this.#hidersOf.set(word, [...(this.#hidersOf.get(word) ?? []), hider])
    return hider
  }

  #serversOf(account: Account): string[] {
    const { streamPassword: password } = account
    const hiders = [account, ...(password ? [{ ...account, password }] : [])].map(pairOf)
    return [
      ...new Set([
        ...account.servers,
        ...hiders.flatMap(pair => [...(this.#hiders.get(pair)?.servers ?? [])]),
      ]),
    ]
  }
}

function accountOfStream(address: string): Account | undefined {
  // Parsing an address is slow, so a quick check first rules out most addresses without an account.
  const mayTell = /[?&]username=|^https?:\/\/[^/]*@/i.test(address)
  return mayTell || (isMarkedAsStream.test(address) && streamOfAccount.test(address))
    ? accountInAddress(address)
    : undefined
}

const accountInFolders = (address: string, folders: string) =>
  accountInAddress(address.replace(`/${folders}/`, `/live/${folders}/`))

const pairOf = ({ user, password }: Pick<Account, 'user' | 'password'>) => `${user}\n${password}`

/** Identifies an account in its placeholders. Doesn't depend on the password, which may change. */
function nameOf({ user, servers }: Account, number = 1): string {
  const text = [servers[0], user, ...(number > 1 ? [number] : [])].join(' ')
  return createHash('sha256').update(text).digest('hex').slice(0, 8)
}

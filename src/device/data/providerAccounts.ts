import {
  type Account,
  AccountHider,
  accountInAddress,
  accountPlaceholders,
  fillInAccounts,
  serverOf,
} from '../../core/addresses/accounts'
import type { IptvProvider } from '../../core/catalog'
import type { Accounts } from '../platform/accounts'

/** The part of a provider stored in the database, with placeholders for user names and passwords in addresses. */
export type StoredProvider = Omit<IptvProvider, 'xtreamPassword'>

/** Splits a record between the database and the secure store. */
export function withoutAccount(provider: IptvProvider): { stored: StoredProvider; account?: Account } {
  const { xtreamPassword: _, ...stored } = provider
  const account = provider.isM3u ? accountInAddress(provider.m3uUrl ?? '') : accountOfServer(provider)
  if (!account) return { stored }
  const hider = new AccountHider(provider.id, account)
  return { stored: changeAddresses(stored, address => hider.hide(address)), account }
}

function accountOfServer({ xtreamBaseUrl, xtreamUser, xtreamPassword }: IptvProvider): Account | undefined {
  if (!xtreamPassword) return undefined
  const server = serverOf(xtreamBaseUrl ?? '')
  // Pasted passwords often have an extra space at either end.
  const password = xtreamPassword.trim() || xtreamPassword
  return {
    user: xtreamUser?.trim() ?? '',
    password,
    servers: server ? [server] : [],
    ...(password !== xtreamPassword && { typedPassword: xtreamPassword }),
  }
}

export async function withAccount(stored: StoredProvider, accounts: Accounts): Promise<IptvProvider> {
  const account = await accounts.read(stored.id)
  if (!account) return { ...stored, xtreamPassword: null }
  const known = new Map([[stored.id, account]])
  return {
    ...changeAddresses(stored, address => fillInAccounts(address, known)),
    xtreamPassword: stored.isM3u ? null : typedPassword(account),
  }
}

/** The record with a placeholder instead of its password, for every use that doesn't need the password itself. */
export async function withPlaceholders(stored: StoredProvider, accounts: Accounts): Promise<IptvProvider> {
  const hasAccount = !stored.isM3u && (await accounts.read(stored.id))
  return { ...stored, xtreamPassword: hasAccount ? accountPlaceholders(stored.id).password : null }
}

/** Fills in the stored account if the record still contains its placeholders. */
export async function withOwnAccount(provider: IptvProvider, accounts: Accounts): Promise<IptvProvider> {
  const account = provider.id > 0 && (await accounts.read(provider.id))
  if (!account) return provider
  const known = new Map([[provider.id, account]])
  const isPlaceholder = provider.xtreamPassword === accountPlaceholders(provider.id).password
  return {
    ...changeAddresses(provider, address => fillInAccounts(address, known)),
    xtreamPassword: isPlaceholder ? typedPassword(account) : provider.xtreamPassword,
  }
}

const typedPassword = (account: Account) => account.typedPassword ?? account.password

function changeAddresses<P extends StoredProvider>(provider: P, change: (address: string) => string): P {
  const { m3uUrl, xtreamBaseUrl } = provider
  return {
    ...provider,
    m3uUrl: m3uUrl && change(m3uUrl),
    xtreamBaseUrl: xtreamBaseUrl && change(xtreamBaseUrl),
  }
}

export async function saveAccount(provider: IptvProvider, account: Account | undefined, accounts: Accounts) {
  const known = await accounts.read(provider.id)
  if (!account) {
    // A playlist without an account in its address keeps the stored one: it may come from the addresses in the
    // playlist, which only an import reads.
    if (known && !provider.isM3u) await accounts.remove(provider.id)
    return
  }
  const { others, streamPassword } = known ?? {}
  const isSame = known?.user === account.user && known.password === account.password
  const formerServers = known?.user === account.user ? serversBefore(known, account) : []
  const stillTold = isSame ? known.servers.filter(server => !formerServers.includes(server)) : []
  await accounts.write(provider.id, {
    ...account,
    servers: [...new Set([...account.servers, ...stillTold])],
    // An account with a different user name counts as a new one, which has no former servers.
    ...(formerServers.length && { formerServers }),
    ...(known?.liveEnding && { liveEnding: known.liveEnding }),
    // Further accounts in the playlist. The stored stream addresses contain placeholders for them until the next
    // import.
    ...(provider.isM3u && others && { others }),
    ...(isSame && streamPassword && { streamPassword }),
  })
}

/**
 * Returns the stored account's main and former servers that the new account no longer uses: if there are any, the
 * provider has moved. Only for accounts with the same user name.
 */
function serversBefore({ servers, formerServers = [] }: Account, account: Account): string[] {
  return [...new Set([...servers.slice(0, 1), ...formerServers])].filter(
    server => !account.servers.includes(server),
  )
}

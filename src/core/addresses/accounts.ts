/**
 * Stream addresses of an account hold its user name and password. Everywhere but on the wire placeholders stand in
 * their place: "http://host:8080/live/@7:user/@7:password/12.ts", where 7 is the provider's id.
 */
export interface Account {
  user: string
  password: string
  /** The servers that may be told the account, as in "http://host:8080". */
  servers: string[]
  /** As the user typed it, where other blanks go on the wire. */
  typedPassword?: string
  /** In the paths of a playlist's streams, where that isn't the one in the address of the list. */
  streamPassword?: string
  /** Where the provider was before it moved: addresses that are stored still name these servers. */
  formerServers?: string[]
  /** "m3u8" for accounts that get channels as lists of parts alone. */
  liveEnding?: string
  /** Further accounts of a playlist. Their names stand in the placeholders: "@7.1f0c22ab:user". */
  others?: Record<string, Account>
}

export function accountPlaceholders(providerId: number, name?: string) {
  const owner = name ? `${providerId}.${name}` : providerId
  return { user: `@${owner}:user`, password: `@${owner}:password` }
}

/** Scheme, host and port of an address; "host:8080/c/" counts as http. Undefined when it names no server. */
export function serverOf(address: string): string | undefined {
  const text = address.trim()
  const url = parsed(/^https?:\/\//i.test(text) ? text : `http://${text}`)
  return url?.host ? url.origin : undefined
}

/**
 * The account that an address gives away: "?username=…&password=…", "/live/…/…/12.ts" or "http://user:password@host".
 * A list's own address may tell it, or else the addresses in the list.
 */
export function accountInAddress(address: string): Account | undefined {
  const url = parsed(address.trim())
  if (!url?.protocol.startsWith('http') || providersInAddress(address).length) return undefined
  const inPath = url.pathname.match(/^\/(?:live|movie|series)\/([^/]+)\/([^/]+)\/./i)
  const candidates = [
    [url.searchParams.get('username'), url.searchParams.get('password')],
    [decoded(inPath?.[1]), decoded(inPath?.[2])],
    [decoded(url.username), decoded(url.password)],
  ]
  for (const [user, password] of candidates) {
    if (user && password) return { user, password, servers: [url.origin] }
  }
}

/** Puts placeholders in the place of one account, in an address or in a longer text with addresses in it. */
export class AccountHider {
  /** The account's servers, and those whose addresses held the account: they know it, so they may be told again. */
  readonly servers: Set<string>
  #replacements: [pattern: RegExp, placeholders: string][]

  constructor(providerId: number, account: Account, name?: string) {
    this.servers = new Set(account.servers)
    const { user, password } = accountPlaceholders(providerId, name)
    const [own, secret] = [spellings(account.user), spellings(account.password)]
    const end = `(?=[/?&#"'\\s\\\\]|$)`
    this.#replacements = [
      [new RegExp(`(?<=/)${own}(\\\\?/)${secret}${end}`, 'g'), `${user}$1${password}`],
      [new RegExp(`(?<=[?&]username=)${own}${end}`, 'g'), user],
      [new RegExp(`(?<=[?&]password=)${secret}${end}`, 'g'), password],
      [new RegExp(`(?<=//)${own}:${secret}(?=@)`, 'g'), `${user}:${password}`],
    ]
  }

  hide(text: string): string {
    let hidden = text
    for (const [pattern, placeholders] of this.#replacements) hidden = hidden.replace(pattern, placeholders)
    if (hidden !== text) this.#noteServer(text)
    return hidden
  }

  #noteServer(address: string) {
    const server = /^https?:\/\/[^/?#]+/i.exec(address)?.[0]
    // Nearly all addresses of a list begin alike: only a new beginning is worth parsing.
    if (!server || this.servers.has(server)) return
    const normalized = serverOf(server)
    if (normalized) this.servers.add(normalized)
  }
}

/** For us a backslash ends the name of the server, for the media engine it doesn't: they would ask different ones. */
const hasDoubtfulServer = /^(?:https?:\/\/)?[^/?#]*[\\\s]/i

const placeholder = /@(\d+)(?:\.([\da-f]+))?:(user|password)\b/g

/** The providers whose account an address asks for. */
export function providersInAddress(address: string): number[] {
  if (!address.includes('@')) return []
  return [...new Set(Array.from(address.matchAll(placeholder), match => Number(match[1])))]
}

/** The same item in a list of another number. */
export const addressInList = (address: string, providerId: number): string =>
  address.replace(
    placeholder,
    (_, _owner, name: string | undefined, part: 'user' | 'password') =>
      accountPlaceholders(providerId, name)[part],
  )

/**
 * The address as it goes on the wire. A placeholder stays as it is unless the address leads to a server of that very
 * account: otherwise any list could ask for the accounts of the others.
 */
export function fillInAccounts(stored: string, accounts: ReadonlyMap<number, Account>): string {
  const address = asItIsToday(stored, accounts)
  const server = trustedServerOf(address)
  return address.replace(placeholder, (asked, providerId: string, name?: string, part?: string, at = 0) => {
    const owner = accounts.get(Number(providerId))
    const account = name ? owner?.others?.[name] : owner
    if (!server || !account?.servers.includes(server)) return asked
    if (part === 'user') return onTheWire(account.user)
    const isInPath = address[at - 1] === '/'
    return onTheWire((isInPath && account.streamPassword) || account.password)
  })
}

const trustedServerOf = (address: string) =>
  hasDoubtfulServer.test(address.trim()) ? undefined : serverOf(address)

/** Providers move, and change how they send their channels, while the addresses of a list stay as they were stored. */
function asItIsToday(address: string, accounts: ReadonlyMap<number, Account>): string {
  const account = accounts.get(providersInAddress(address)[0]!)
  if (!account) return address
  const { servers, formerServers, liveEnding } = account
  const server = trustedServerOf(address)
  const hasMoved = server && !servers.includes(server) && formerServers?.includes(server)
  const current = hasMoved ? address.trim().replace(/^https?:\/\/[^/?#]+/i, () => servers[0]!) : address
  return liveEnding ? current.replace(/(\/live\/[^/]+\/[^/]+\/[^/?#.]+)\.ts$/, `$1.${liveEnding}`) : current
}

/**
 * "/movie/@7:user/@7:password/12": what stays of an item's address when its provider moves to another server, or the
 * film becomes another file. Undefined for addresses without an account.
 */
export function placeInAccount(address: string): string | undefined {
  if (!address.includes(':password/')) return undefined
  const fileAt = address.lastIndexOf('/')
  const ending = address.indexOf('.', fileAt)
  return address.slice(address.indexOf('/', 8), ending < 0 ? undefined : ending)
}

/** The same for any item: without an account it is the whole address. */
export function placeInList(address: string): string {
  const trimmed = address.trim()
  return placeInAccount(trimmed) ?? trimmed
}

/** Escapes what would break an address and leaves the rest as people type it, so that an e-mail address stays one. */
function onTheWire(value: string) {
  return encodeURIComponent(value).replace(/%(?:40|3A|24|2C)/g, decodeURIComponent)
}

function spellings(value: string) {
  const known = new Set([value, onTheWire(value), encodeURIComponent(value)])
  return `(?:${[...known].map(spelling => spelling.replace(/[\\^$.*+?()[\]{}|/-]/g, '\\$&')).join('|')})`
}

/** Without percent signs for other characters; one that stands for itself stays. */
export function decoded(value: string | undefined) {
  try {
    return value && decodeURIComponent(value)
  } catch {
    return value
  }
}

function parsed(address: string): URL | undefined {
  return URL.canParse(address) ? new URL(address) : undefined
}

/**
 * The user name and password of a provider's account. They are part of its stream addresses. Everywhere except in
 * requests, placeholders replace them: "http://host:8080/live/@7:user/@7:password/12.ts", where 7 is the provider's id.
 */
export interface Account {
  user: string
  password: string
  /** The servers that the account may be sent to, as in "http://host:8080". */
  servers: string[]
  /** The password exactly as typed, if it had spaces around it. Requests contain `password`, without these spaces. */
  typedPassword?: string
  /** The password in a playlist's stream addresses, if it differs from the one in the playlist's own address. */
  streamPassword?: string
  /** The servers that the provider used before it moved. Stored addresses may still contain them. */
  formerServers?: string[]
  /** "m3u8" if the account provides channels only as segment playlists, and not as "ts" streams. */
  liveEnding?: string
  /** Further accounts in a playlist, by the name used in their placeholders: "1f0c22ab" in "@7.1f0c22ab:user". */
  others?: Record<string, Account>
}

export function accountPlaceholders(providerId: number, name?: string) {
  const owner = name ? `${providerId}.${name}` : providerId
  return { user: `@${owner}:user`, password: `@${owner}:password` }
}

/** Scheme, host and port of an address; "host:8080/c/" counts as http. Undefined if the address contains no server. */
export function serverOf(address: string): string | undefined {
  const text = address.trim()
  const url = parsed(/^https?:\/\//i.test(text) ? text : `http://${text}`)
  return url?.host ? url.origin : undefined
}

/**
 * Finds the account in an address: "?username=…&password=…", "/live/…/…/12.ts" or "http://user:password@host". A
 * playlist's account may be in its own address, or only in the stream addresses that it contains.
 */
export function accountInAddress(address: string): Account | undefined {
  const url = parsed(address.trim())
  if (!url?.protocol.startsWith('http') || providersInAddress(address).length) return undefined
  const inPath =
    url.pathname.match(/^\/(?:live|movie|series)\/([^/]+)\/([^/]+)\/./i) ??
    // Some providers' streams are in a subfolder: "/panel/live/USER/PASSWORD/12.ts".
    url.pathname.match(/\/(?:live|movie|series)\/([^/]+)\/([^/]+)\/\d+(?:\.\w+)?$/i)
  const candidates = [
    [url.searchParams.get('username'), url.searchParams.get('password')],
    [accountPart(inPath?.[1]), accountPart(inPath?.[2])],
    [decoded(url.username), decoded(url.password)],
  ]
  for (const [user, password] of candidates) {
    if (user && password) return { user, password, servers: [url.origin] }
  }
}

/** Replaces one account with placeholders, in an address or in a longer text that contains addresses. */
export class AccountHider {
  /**
   * The account's own servers, and others found in addresses with this account. Those already know the account, so it
   * may be sent to them, too.
   */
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
    // Nearly all addresses in a list have the same server, so only servers that aren't known yet are parsed.
    if (!server || this.servers.has(server)) return
    const normalized = serverOf(server)
    if (normalized) this.servers.add(normalized)
  }
}

/**
 * Matches a backslash or whitespace before the path. Our parser ends the host name at a backslash, but the media engine
 * doesn't: they would contact different servers.
 */
const hasDoubtfulServer = /^(?:https?:\/\/)?[^/?#]*[\\\s]/i

const placeholder = /@(\d+)(?:\.([\da-f]+))?:(user|password)\b/g

/** The ids of the providers whose placeholders an address contains. */
export function providersInAddress(address: string): number[] {
  if (!address.includes('@')) return []
  return [...new Set(Array.from(address.matchAll(placeholder), match => Number(match[1])))]
}

/** Changes the provider id in an address's placeholders, for a provider that was deleted and added again. */
export const addressInList = (address: string, providerId: number): string =>
  address.replace(
    placeholder,
    (_, _owner, name: string | undefined, part: 'user' | 'password') =>
      accountPlaceholders(providerId, name)[part],
  )

/**
 * The address for a request, with the accounts filled in. A placeholder is only filled in if the address leads to one
 * of that account's own servers: otherwise, any list could obtain the accounts of the others.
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

/** Updates a stored address if its provider has moved to another server or now sends channels in another format. */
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
 * "/movie/@7:user/@7:password/12": the part of an item's address that stays the same if the provider moves to another
 * server or replaces the film's file. Undefined if the path contains no account placeholders, even if the query does.
 * Returns such a part unchanged.
 */
export function placeInAccount(address: string): string | undefined {
  if (!address.includes(':password/')) return undefined
  const fileAt = address.lastIndexOf('/')
  const ending = address.indexOf('.', fileAt)
  const pathAt = address.startsWith('/') ? 0 : address.indexOf('/', address.indexOf('://') + 3)
  return address.slice(pathAt, ending < 0 ? undefined : ending)
}

/** Identifies an item within its list: `placeInAccount` or, without an account, the whole address. */
export function placeInList(address: string): string {
  const trimmed = address.trim()
  return placeInAccount(trimmed) ?? trimmed
}

/**
 * Escapes whatever would break an address. Characters such as "@" stay as typed, so that an e-mail address is readable.
 */
function onTheWire(value: string) {
  return encodeURIComponent(value).replace(/%(?:40|3A|24|2C)/g, decodeURIComponent)
}

function spellings(value: string) {
  const known = new Set([value, onTheWire(value), encodeURIComponent(value)])
  return `(?:${[...known].map(spelling => spelling.replace(/[\\^$.*+?()[\]{}|/-]/g, '\\$&')).join('|')})`
}

/** Decodes percent-encoding. A value that isn't encoded correctly, such as "100%", stays as it is. */
export function decoded(value: string | undefined) {
  try {
    return value && decodeURIComponent(value)
  } catch {
    return value
  }
}

/**
 * Decodes a folder that may be a user name or password. Undefined if the folder isn't UTF-8, as in "Acci%F3n": requests
 * couldn't contain it unchanged.
 */
function accountPart(folder: string | undefined) {
  const text = decoded(folder)
  return text === folder && /%[\da-f]{2}/i.test(text ?? '') ? undefined : text
}

function parsed(address: string): URL | undefined {
  return URL.canParse(address) ? new URL(address) : undefined
}

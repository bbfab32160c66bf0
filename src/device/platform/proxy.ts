import { decoded } from '../../core/addresses/accounts'

/** The first of these environment variables that holds the address of a proxy; empty without any. */
export const proxyNamed = (...names: string[]): string =>
  names.map(name => proxyAddress(process.env[name]?.trim() ?? '')).find(Boolean) ?? ''

/** "10.0.0.1:3128" is one, too, as for other programs. A word alone, as in "none", isn't, and would fail every request. */
function proxyAddress(text: string): string {
  const address = text.includes('://') || !/[.:]/.test(text) ? text : `http://${text}`
  if (!/^(?:https?|socks5?h?):/i.test(address) || !URL.canParse(address)) return ''
  const url = new URL(address.replace(/^socks5?h/i, 'socks5'))
  // People write a password as it is, also with a percent sign.
  url.username = encodeURIComponent(decoded(url.username)!)
  url.password = encodeURIComponent(decoded(url.password)!)
  return url.href
}

const named = process.env.no_proxy ?? process.env.NO_PROXY

/** Where the system's proxy isn't asked for: the player's parts talk to each other on this machine. */
export const withoutProxy =
  named === '*' ? named : [named, 'localhost', '127.0.0.1', '[::1]'].filter(Boolean).join(',')

import { decoded } from '../../core/addresses/accounts'

/** The first proxy address in these environment variables; empty if there is none. */
export const proxyNamed = (...names: string[]): string =>
  names.map(name => proxyAddress(process.env[name]?.trim() ?? '')).find(Boolean) ?? ''

/**
 * The proxy's address as a URL; empty if it is invalid. Adds a missing "http://", as in "10.0.0.1:3128", like other
 * programs. Ignores single words like "none", with which every request would fail.
 */
function proxyAddress(text: string): string {
  const address = text.includes('://') || !/[.:]/.test(text) ? text : `http://${text}`
  if (!/^(?:https?|socks5?h?):/i.test(address) || !URL.canParse(address)) return ''
  const url = new URL(address.replace(/^socks5?h/i, 'socks5'))
  // Adds missing URL encoding: people write passwords as they are, even if they contain a percent sign.
  url.username = encodeURIComponent(decoded(url.username)!)
  url.password = encodeURIComponent(decoded(url.password)!)
  return url.href
}

const named = process.env.no_proxy ?? process.env.NO_PROXY

/** Hosts for which the system's proxy isn't used, such as this machine, where the player's parts talk to each other. */
export const withoutProxy =
  named === '*' ? named : [named, 'localhost', '127.0.0.1', '[::1]'].filter(Boolean).join(',')

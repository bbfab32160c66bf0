import { decoded } from '../../core/addresses/accounts'

/** The first proxy address in these environment variables; empty if there is none. */
export const proxyNamed = (...names: string[]): string =>
  names.map(name => proxyAddress(process.env[name]?.trim() ?? '')).find(Boolean) ?? ''

/** "10.0.0.1:3128" counts, too, as in other programs. A single word like "none" doesn't: every request would fail. */
function proxyAddress(text: string): string {
  const address = text.includes('://') || !/[.:]/.test(text) ? text : `http://${text}`
  if (!/^(?:https?|socks5?h?):/i.test(address) || !URL.canParse(address)) return ''
  const url = new URL(address.replace(/^socks5?h/i, 'socks5'))
  // People write passwords as they are, even with a percent sign.
  url.username = encodeURIComponent(decoded(url.username)!)
  url.password = encodeURIComponent(decoded(url.password)!)
  return url.href
}

const named = process.env.no_proxy ?? process.env.NO_PROXY

/** Hosts for which the system's proxy isn't used: the player's parts talk to each other on this machine. */
export const withoutProxy =
  named === '*' ? named : [named, 'localhost', '127.0.0.1', '[::1]'].filter(Boolean).join(',')

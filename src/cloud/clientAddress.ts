import type { IncomingMessage } from 'node:http'
import { isIPv6 } from 'node:net'

/**
 * Returns the address by which the client's attempts are counted. For requests through a proxy on this machine, or at
 * the address `proxy`, that is the last address in `X-Forwarded-For`.
 */
export function clientAddress({ socket, headers }: IncomingMessage, proxy?: string): string {
  const { remoteAddress = '' } = socket
  const forwarded = [headers['x-forwarded-for']].flat().at(-1)?.split(',').at(-1)?.trim()
  const isProxy =
    /^(::ffff:)?127\.|^::1$/.test(remoteAddress) || remoteAddress.replace('::ffff:', '') === proxy
  return lineOf(isProxy && forwarded ? forwarded : remoteAddress)
}

/**
 * Returns the part of an address that identifies an internet line, because attempts are counted per line. For IPv6 that
 * is the first half of the address: devices can change the rest as often as they like.
 */
export function lineOf(address: string): string {
  const inIPv6 = /^::ffff:([\d.]+)$/i.exec(address)
  if (inIPv6) return inIPv6[1]!
  if (!isIPv6(address)) return address
  const [start = [], end] = address.split('::').map(part => part.split(':').filter(Boolean))
  const zeros = end ? Array<string>(Math.max(0, 8 - start.length - end.length)).fill('0') : []
  const network = [...start, ...zeros, ...(end ?? [])].slice(0, 4)
  return `${network.map(group => Number.parseInt(group, 16).toString(16)).join(':')}::`
}

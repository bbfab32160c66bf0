import type { IncomingMessage } from 'node:http'

/** Who asks. A proxy on this machine tells for whom it speaks. */
export function clientAddress({ socket, headers }: IncomingMessage): string {
  const { remoteAddress = '' } = socket
  const forwarded = [headers['x-forwarded-for']].flat().at(-1)?.split(',').at(-1)?.trim()
  const isLocal = /^(::ffff:)?127\.|^::1$/.test(remoteAddress)
  return isLocal && forwarded ? forwarded : remoteAddress
}

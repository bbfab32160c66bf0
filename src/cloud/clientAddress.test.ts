import type { IncomingMessage } from 'node:http'
import { expect, test } from 'vitest'
import { clientAddress } from './clientAddress'

const asked = (remoteAddress: string, forwarded?: string) =>
  clientAddress(
    { socket: { remoteAddress }, headers: { 'x-forwarded-for': forwarded } } as unknown as IncomingMessage,
    '192.168.1.2',
  )

test.each([
  ['203.0.113.7', undefined, '203.0.113.7'],
  ['::ffff:203.0.113.7', undefined, '203.0.113.7'],
  ['::ffff:192.168.1.2', '203.0.113.7', '203.0.113.7'],
  // `X-Forwarded-For` is only trusted if the request comes from a proxy on this machine or at the configured address.
  // Even then, only its last entry counts, because that is the one the proxy has added.
  ['203.0.113.7', '10.0.0.1', '203.0.113.7'],
  ['127.0.0.1', '10.0.0.1, 203.0.113.7', '203.0.113.7'],
  // All IPv6 addresses of one internet line count as one.
  ['2001:db8:0:5:aaaa:bbbb:cccc:dddd', undefined, '2001:db8:0:5::'],
  ['2001:DB8::5:1:2:3:4', undefined, '2001:db8:0:5::'],
  ['2001:db8::1', undefined, '2001:db8:0:0::'],
  ['::1', '2001:db8:0:6::1', '2001:db8:0:6::'],
])('a request from %s for %s is counted as %s', (remote, forwarded, counted) => {
  expect(asked(remote, forwarded)).toBe(counted)
})

/*
 * Sends real requests to a server with one page, to check how paths are matched, including ones
 * that aren't valid URLs or that name an inherited property.
 */
import { once } from 'node:events'
import { connect } from 'node:net'
import { text } from 'node:stream/consumers'
import { expect, onTestFinished, test } from 'vitest'
import { portOf, servePages } from './server'

test.each([
  ['/hello?name=Eva', '200 OK'],
  ['/', '302 Found'],
  ['//', '404 Not Found'],
  ['http://[', '404 Not Found'],
  ['/toString', '404 Not Found'],
])('%s is answered with %s', async (path, status) => {
  // Port 0 lets the system choose a free port, which `portOf` then reports.
  const server = await servePages(
    { '/hello': async ({ fields }) => ({ html: `Hello ${fields.get('name')}` }) },
    { host: '127.0.0.1', port: 0 },
  )
  onTestFinished(() => void server.close())
  const socket = connect(portOf(server), '127.0.0.1')
  await once(socket, 'connect')
  socket.write(`GET ${path} HTTP/1.1\r\nHost: cloud\r\nConnection: close\r\n\r\n`)
  const answer = await text(socket)
  expect(answer).toContain(status)
  if (status === '200 OK') expect(answer).toContain('Hello Eva')
})

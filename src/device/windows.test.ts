import { once } from 'node:events'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import type { Duplex } from 'node:stream'
import { RpcTarget } from 'capnweb'
import { beforeEach, expect, test, vi } from 'vitest'
import { WebSocket } from 'ws'
import { Windows } from './windows'

const aWhileMs = 15_000
const onClosed = vi.fn()
let lastLine: Duplex
let openWindow: () => Promise<WebSocket>

beforeEach(async () => {
  vi.useFakeTimers({ toFake: ['setTimeout'] })
  onClosed.mockReset()
  const windows = new Windows(() => new (class extends RpcTarget {})())
  windows.onClosed = onClosed
  const server = createServer().on('upgrade', windows.accept).listen(0, '127.0.0.1')
  server.on('upgrade', (_, socket) => {
    lastLine = socket
  })
  await once(server, 'listening')
  openWindow = async () => {
    const window = new WebSocket(`ws://127.0.0.1:${(server.address() as AddressInfo).port}`)
    await once(window, 'open')
    return window
  }
  return () => {
    vi.useRealTimers()
    windows.close()
    server.close()
  }
})

/** Closes the connection as a browser does when its page is closed or reloaded. */
const close = async (window: WebSocket) => {
  window.close(1001)
  await once(window, 'close')
}

const whatHappens: Record<string, () => Promise<unknown>> = {
  'its page was loaded again': async () => {
    await close(await openWindow())
    await openWindow()
  },
  'its page has crashed': async () => {
    const window = await openWindow()
    window.terminate()
    await once(lastLine, 'close')
  },
  'another window waits to take it back': async () => {
    const first = await openWindow()
    const second = await openWindow()
    await once(first, 'close')
    await close(second)
  },
}

test('the player ends a few seconds after its window was closed', async () => {
  await close(await openWindow())
  expect(onClosed).not.toHaveBeenCalled()
  await vi.advanceTimersByTimeAsync(aWhileMs)
  expect(onClosed).toHaveBeenCalledOnce()
})

test.each(Object.keys(whatHappens))('the player keeps running when %s', async what => {
  await whatHappens[what]!()
  await vi.advanceTimersByTimeAsync(aWhileMs)
  expect(onClosed).not.toHaveBeenCalled()
})

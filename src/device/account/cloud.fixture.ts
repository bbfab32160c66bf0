/*
 * Runs a cloud service on a local port for tests, together with in-memory stores for secrets and
 * an AI key. Devices connect over real sockets, so a test can cut them off with `shut` and bring
 * the service back with `open`. Whatever is still running is closed when the test finishes.
 */
import { once } from 'node:events'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { onTestFinished } from 'vitest'
import { startCloud } from '../../cloud/cloud.fixture'
import { acceptDevices } from '../../cloud/connections'
import type { Secrets } from '../platform/secrets'
import { sharedCloud } from './cloudLines'
import { TelvaneCloud } from './TelvaneCloud'

export function memorySecrets(): Secrets {
  const values = new Map<string, string>()
  return {
    keys: async () => [...values.keys()],
    read: async key => values.get(key),
    write: async (key, value) => void values.set(key, value),
    remove: async key => void values.delete(key),
  }
}

/**
 * The methods work through `this`, so call them on the object; a detached method loses the key.
 */
export function memoryAiKeys(key?: string) {
  return {
    key,
    isUsed: false,
    async getSavedGeminiKey() {
      return this.key
    },
    async saveUserGeminiKey(key: string) {
      this.key = key
    },
    async removeKeyOf() {
      this.key = undefined
    },
    async setGeminiExpansionEnabled(isUsed: boolean) {
      this.isUsed = isUsed
    },
  }
}

/** A cloud service whose port can be closed and reopened, and devices that use it. */
export async function startSharedCloud(options: Parameters<typeof startCloud>[0] = {}) {
  const { cloud, clock } = startCloud(options)
  // Port 0 lets the system pick a free port; `open` then keeps that number, so reopening serves
  // the same address.
  let port = 0
  let shut = () => {}
  const open = async () => {
    const server = createServer().listen(port, '127.0.0.1')
    await once(server, 'listening')
    port = (server.address() as AddressInfo).port
    const devices = acceptDevices(server, cloud)
    shut = () => {
      devices.close()
      server.close()
    }
  }
  await open()
  onTestFinished(() => shut())

  const address = `http://127.0.0.1:${port}`
  // Each call gets its own empty store by default; pass the same one twice to reopen a device with
  // what it had saved.
  const connect = async (secrets = memorySecrets()) => {
    const device = await TelvaneCloud.open({
      openLine: sharedCloud(address),
      name: 'test',
      secrets,
    })
    onTestFinished(() => device.close())
    return device
  }
  // `open` replaces `shut` each time, so the wrapper looks up the latest one.
  return { cloud, clock, address, connect, open, shut: () => shut() }
}

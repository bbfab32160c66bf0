import { MessageChannel } from 'node:worker_threads'
import { newMessagePortRpcSession, RpcTarget } from 'capnweb'
import { expect, test } from 'vitest'
import { AccountStore, type Accounts, addressOnTheWire, takeAccountsFrom } from './accounts'
import { SecretStore } from './secrets'
import { temporaryFolder } from './temporaryFolder.fixture'

const stored = 'http://tv.example/live/@7:user/@7:password/12.ts'

test('an address gets its account when it is requested, until the provider is removed', async () => {
  const secrets = new SecretStore(temporaryFolder())
  const accounts = new AccountStore(secrets)
  await secrets.write('pin', '1234')
  await accounts.write(7, { user: 'ana', password: ' p ', servers: ['http://tv.example'] })
  takeAccountsFrom(accounts)
  expect(await addressOnTheWire(stored)).toBe('http://tv.example/live/ana/%20p%20/12.ts')
  await accounts.remove(7)
  expect(await addressOnTheWire(stored)).toBe(stored)
  expect(await secrets.read('pin')).toBe('1234')
})

test('a thread can use accounts that it received in a call', async () => {
  class Thread extends RpcTarget {
    start(accounts: Accounts) {
      takeAccountsFrom(accounts)
    }
  }
  const { port1, port2 } = new MessageChannel()
  newMessagePortRpcSession(port2 as unknown as MessagePort, new Thread())
  const thread = newMessagePortRpcSession<Thread>(port1 as unknown as MessagePort)
  const accounts = new AccountStore(new SecretStore(temporaryFolder()))
  await accounts.write(7, { user: 'ana', password: 'p', servers: ['http://tv.example'] })
  await thread.start(accounts)
  expect(await addressOnTheWire(stored)).toBe('http://tv.example/live/ana/p/12.ts')
  port1.close()
})

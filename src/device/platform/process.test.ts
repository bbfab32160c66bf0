import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { type AddressInfo, connect, createServer } from 'node:net'
import { setTimeout as sleep } from 'node:timers/promises'
import { expect, onTestFinished, test } from 'vitest'
import { passSocket } from './process'

test('nothing is lost that arrives while a connection is being passed to a busy process', async () => {
  const script = `
    process.on('message', (message, socket) => socket.on('data', data => process.send(String(data))))
    process.send('ready')`
  const child = spawn(process.execPath, ['-e', script], { stdio: ['ignore', 'inherit', 'inherit', 'ipc'] })
  onTestFinished(() => void child.kill('SIGKILL'))
  await once(child, 'message')
  child.kill('SIGSTOP')

  const server = createServer(socket =>
    socket.once('data', () => {
      passSocket(child, {}, socket)
      client.write('the first words')
    }),
  ).listen(0, '127.0.0.1')
  onTestFinished(() => void server.close())
  await once(server, 'listening')
  const client = connect((server.address() as AddressInfo).port, '127.0.0.1')
  onTestFinished(() => void client.destroy())
  client.write('a request')
  // Long enough for this process to read the words, if it still did.
  await sleep(300)
  child.kill('SIGCONT')
  expect(await once(child, 'message')).toEqual(['the first words', undefined])
})

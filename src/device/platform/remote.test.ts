import { expect, test } from 'vitest'
import { startThread } from './remote'

test('calls to a thread that dies fail instead of waiting for ever', async () => {
  const { service, worker } = startThread<{ end(): Promise<void> }>('import')
  const call = service.end()
  await worker.terminate()
  await expect(call).rejects.toThrow('Peer closed')
})

test('a thread that is stopped right after its start may finish loading first', async () => {
  const { worker, stop } = startThread('import')
  const seen: string[] = []
  worker.once('message', () => seen.push('there'))
  worker.once('exit', () => seen.push('ended'))
  await stop()
  expect(seen).toEqual(['there', 'ended'])
})

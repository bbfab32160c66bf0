import { expect, test } from 'vitest'
import { startThread } from './remote'

test('calls to a thread that dies fail instead of waiting for ever', async () => {
  const { service, worker } = startThread<{ end(): Promise<void> }>('import')
  const call = service.end()
  await worker.terminate()
  await expect(call).rejects.toThrow('Peer closed')
})

import { onTestFinished } from 'vitest'
import { ManualClock } from '../core/clock'
import type { IdentityProvider } from './accounts/identity'
import { CloudService } from './CloudService'
import { Door } from './Door'

/** Starts a service with a clock that the test must advance. Its database is in memory unless `file` is set. */
export function startCloud(
  options: {
    identityProvider?: IdentityProvider
    clock?: ManualClock
    sessionLifeMs?: number
    file?: string
  } = {},
) {
  const clock = options.clock ?? new ManualClock()
  const cloud = new CloudService({
    ...options,
    clock,
    file: options.file ?? ':memory:',
    pagesAddress: async () => 'http://cloud.test',
    passwordCost: { N: 1024, r: 8, p: 1 },
  })
  onTestFinished(() => cloud.close())
  const door = new Door(cloud, '10.0.0.1')
  return { cloud, clock, door }
}

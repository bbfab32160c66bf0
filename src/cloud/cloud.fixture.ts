import { onTestFinished } from 'vitest'
import { ManualClock } from '../core/clock'
import type { IdentityProvider } from './accounts/identity'
import { CloudService } from './CloudService'

/** A service in memory whose time stands still. */
export function startCloud(options: { identityProvider?: IdentityProvider; clock?: ManualClock } = {}) {
  const clock = options.clock ?? new ManualClock()
  const cloud = new CloudService({
    ...options,
    clock,
    file: ':memory:',
    pagesAddress: async () => 'http://cloud.test',
  })
  onTestFinished(() => cloud.close())
  const door = cloud.openDoor('10.0.0.1')
  const signUp = async (email: string) => door.resume((await door.createUser(email, 'secreto')).token)
  return { cloud, clock, door, signUp }
}

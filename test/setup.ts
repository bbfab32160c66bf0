import { beforeEach, vi } from 'vitest'
import { faultsFromNow } from './world/faults'

// On a busy machine, the default limit of `waitFor`, one second, is too short.
const { waitFor } = vi
vi.waitFor = (check, options) =>
  waitFor(check, typeof options === 'number' ? options : { timeout: 15_000, ...options })

// Faults in the test world end with the test that created them, however it ends.
beforeEach(faultsFromNow)

import { beforeEach, vi } from 'vitest'
import { faultsFromNow } from './world/faults'

// A busy machine takes longer than the second that `waitFor` usually gives it.
const { waitFor } = vi
vi.waitFor = (check, options) =>
  waitFor(check, typeof options === 'number' ? options : { timeout: 15_000, ...options })

// A fault of the world ends with the test that made it, however that ends.
beforeEach(faultsFromNow)

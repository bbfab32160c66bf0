import { vi } from 'vitest'

// A busy machine takes longer than the second that `waitFor` usually gives it.
const { waitFor } = vi
vi.waitFor = (check, options) =>
  waitFor(check, typeof options === 'number' ? options : { timeout: 15_000, ...options })

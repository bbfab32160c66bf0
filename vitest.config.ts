import { defineConfig } from 'vitest/config'

// A machine may have much else to do.
const patient = { expect: { poll: { timeout: 10_000 } }, setupFiles: ['test/setup.ts'] }

export default defineConfig({
  test: {
    // What the program logs matters when a test has failed.
    silent: 'passed-only',
    projects: [
      {
        test: {
          ...patient,
          name: 'unit',
          testTimeout: 20_000,
          include: ['src/**/*.test.{ts,tsx}', 'test/world/**/*.test.ts'],
          environment: 'node',
          sequence: { groupOrder: 0 },
        },
      },
      {
        // The real program in a real browser; few at a time, so that timing stays honest.
        test: {
          ...patient,
          name: 'program',
          include: ['test/*.test.ts'],
          environment: 'node',
          testTimeout: 120_000,
          hookTimeout: 60_000,
          maxWorkers: 3,
          // After the unit tests, which take every core.
          sequence: { groupOrder: 1 },
        },
      },
    ],
  },
})

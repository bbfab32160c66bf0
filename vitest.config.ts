import { defineConfig } from 'vitest/config'

// The machine may be busy.
const patient = { expect: { poll: { timeout: 10_000 } }, setupFiles: ['test/setup.ts'] }

export default defineConfig({
  test: {
    // Logs only matter if a test has failed.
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
        // The real player in a real browser. Only a few at a time, so that timing stays realistic.
        test: {
          ...patient,
          name: 'program',
          include: ['test/*.test.ts'],
          environment: 'node',
          testTimeout: 120_000,
          hookTimeout: 60_000,
          maxWorkers: 4,
          // After the unit tests, which take every core.
          sequence: { groupOrder: 1 },
        },
      },
    ],
  },
})

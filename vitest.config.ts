import { defineConfig } from 'vitest/config'

export default defineConfig({
  test: {
    projects: [
      {
        test: {
          name: 'unit',
          // A machine may have much else to do.
          testTimeout: 20_000,
          include: ['src/**/*.test.{ts,tsx}', 'test/world/**/*.test.ts'],
          environment: 'node',
        },
      },
      {
        // The real program in a real browser; few at a time, so that timing stays honest.
        test: {
          name: 'program',
          include: ['test/*.test.ts'],
          environment: 'node',
          testTimeout: 60_000,
          hookTimeout: 60_000,
          maxWorkers: 3,
        },
      },
    ],
  },
})

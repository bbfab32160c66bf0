import react from '@vitejs/plugin-react'
import { defineConfig } from 'vite'

export default defineConfig({
  plugins: [react()],
  build: {
    target: 'es2022',
    sourcemap: true,
    chunkSizeWarningLimit: 2000,
    rolldownOptions: {
      checks: { pluginTimings: false },
      // A fifth of the first script otherwise, and read beside it.
      output: { codeSplitting: { groups: [{ name: 'icons', test: /icons\/outlines/ }] } },
    },
  },
})

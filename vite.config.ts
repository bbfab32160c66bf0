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
      // Otherwise the icons would be a fifth of the first script; a separate file loads in parallel.
      output: { codeSplitting: { groups: [{ name: 'icons', test: /icons\/outlines/ }] } },
    },
  },
})

import { fileURLToPath } from 'node:url'
import { createServer, type ViteDevServer } from 'vite'
import { openWindow, type screens } from '../player'

const root = fileURLToPath(new URL('../..', import.meta.url))

let server: ViteDevServer | undefined

/** Opens one of the pages beside this file, without a device behind it, and answers what a test does with it. */
export async function openTestPage(name: string, device: keyof typeof screens = 'tv') {
  if (!server) {
    server = await createServer({
      root,
      configFile: `${root}vite.config.ts`,
      logLevel: 'warn',
      server: { host: '127.0.0.1', port: 0, hmr: false },
      cacheDir: `${root}node_modules/.vite/test-pages`,
    })
    await server.listen()
  }
  const address = new URL(`test/pages/?page=${name}${device === 'tv' ? '&tv' : ''}`, server.resolvedUrls!.local[0])
  const window = await openWindow(address.href, device)
  await window.waitForSelector('[data-focus]:not([tabindex="-1"])')
  return {
    window,
    /** The label of what has the focus. */
    focused: () => window.evaluate(() => (document.activeElement as HTMLElement | null)?.dataset.focus),
    async press(...keys: string[]) {
      for (const key of keys) await window.keyboard.press(key)
    },
    /** What the page has noted since the last look. */
    log: () => window.evaluate(() => (globalThis as unknown as { takeLog(): string[] }).takeLog()),
    /** Calls something that the page has put on its window. */
    call: (name: string, ...args: unknown[]) =>
      window.evaluate(([name, args]) => (globalThis as any)[name as string](...(args as unknown[])), [name, args] as const),
  }
}

export async function closeTestPages() {
  await server?.close()
  server = undefined
}

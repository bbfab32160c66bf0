import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { Page } from 'playwright-core'
import { build, type PreviewServer, preview } from 'vite'
import { openWindow, type screens } from '../player'
import { remoteOf } from '../remoteControl'
import { root as repository } from '../world/made'

let server: Promise<{ address: string; close(): Promise<void> }> | undefined

/** Builds the pages in this folder and serves them. Called once per test file. */
async function servePages() {
  const outDir = mkdtempSync(join(tmpdir(), 'telvane-pages-'))
  const root = join(repository, 'test/pages')
  const configFile = join(repository, 'vite.config.ts')
  await build({ root, configFile, logLevel: 'warn', build: { outDir, emptyOutDir: true, minify: false } })
  const pages: PreviewServer = await preview({
    root,
    configFile,
    logLevel: 'warn',
    build: { outDir },
    preview: { host: '127.0.0.1', port: 0 },
  })
  return {
    address: pages.resolvedUrls!.local[0]!,
    async close() {
      await pages.close()
      rmSync(outDir, { recursive: true })
    },
  }
}

/**
 * The window of the last `openTestPage`. The next call closes it first, because the animated focus in other windows
 * would slow down the one being tested.
 */
let current: Page | undefined

type Calls = Record<string, (...args: unknown[]) => unknown>

/** Opens one of the pages in this folder, without a device, and returns helpers for the test. */
export async function openTestPage(name: string, device: keyof typeof screens = 'tv') {
  server ??= servePages()
  const address = new URL(`?page=${name}${device === 'tv' ? '&tv' : ''}`, (await server).address)
  await current?.context().close()
  const window = await openWindow(address.href, device)
  current = window
  await window.waitForSelector('[data-focus]:not([tabindex="-1"])')
  return {
    window,
    /** Label of the focused element. */
    focused: () => window.evaluate(() => (document.activeElement as HTMLElement | null)?.dataset.focus),
    press: remoteOf(window).press,
    /** The page's log since the last call, once it has at least this many entries. */
    log: (least = 0) =>
      window.evaluate(
        least => (globalThis as unknown as { takeLog(least: number): Promise<string[]> }).takeLog(least),
        least,
      ),
    /** Calls a function that the page has added to its window. */
    call: (name: string, ...args: unknown[]) =>
      window.evaluate(([name, args]) => (globalThis as unknown as Calls)[name]!(...args), [
        name,
        args,
      ] as const),
  }
}

/** Opens one of the pages in this folder at the address of a running player, so that it can use the player's device. */
export async function openPageOnDevice(
  name: string,
  playerAddress: string,
  device: keyof typeof screens = 'tv',
) {
  server ??= servePages()
  const { address } = await server
  const window = await openWindow(playerAddress, device)
  const { origin } = new URL(playerAddress)
  await window.route(
    url => url.origin === origin,
    async route => {
      const { pathname, search } = new URL(route.request().url())
      try {
        await route.fulfill({
          response: await route.fetch({ url: new URL(pathname + search, address).href }),
        })
      } catch {
        // At the end of a test, the window may still be sending requests while the server or the browser is closing.
        await route.abort().catch(() => {})
      }
    },
  )
  await window.goto(`${origin}/?page=${name}`)
  return window
}

export async function closeTestPages() {
  await (await server)?.close()
  server = undefined
}

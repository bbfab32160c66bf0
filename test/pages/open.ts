import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { Page } from 'playwright-core'
import { build, type PreviewServer, preview } from 'vite'
import { openWindow, type screens } from '../player'
import { remoteOf } from '../remoteControl'
import { root as repository } from '../world/made'

let server: Promise<{ address: string; close(): Promise<void> }> | undefined

/** The pages beside this file, built once for a test run. */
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

/** One window at a time: a focus that glows in ten others would slow this one down. */
let current: Page | undefined

type Calls = Record<string, (...args: unknown[]) => unknown>

/** Opens one of the pages beside this file, without a device behind it, and answers what a test does with it. */
export async function openTestPage(name: string, device: keyof typeof screens = 'tv') {
  server ??= servePages()
  const address = new URL(`?page=${name}${device === 'tv' ? '&tv' : ''}`, (await server).address)
  await current?.context().close()
  const window = await openWindow(address.href, device)
  current = window
  await window.waitForSelector('[data-focus]:not([tabindex="-1"])')
  return {
    window,
    /** The label of what has the focus. */
    focused: () => window.evaluate(() => (document.activeElement as HTMLElement | null)?.dataset.focus),
    press: remoteOf(window).press,
    /** What the page has noted since the last look, once there are so many notes. */
    log: (least = 0) =>
      window.evaluate(
        least => (globalThis as unknown as { takeLog(least: number): Promise<string[]> }).takeLog(least),
        least,
      ),
    /** Calls something that the page has put on its window. */
    call: (name: string, ...args: unknown[]) =>
      window.evaluate(([name, args]) => (globalThis as unknown as Calls)[name]!(...args), [
        name,
        args,
      ] as const),
  }
}

/** Opens one of the pages in the place of a running player's own, so that it has the device behind it. */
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
      await route.fulfill({ response: await route.fetch({ url: new URL(pathname + search, address).href }) })
    },
  )
  await window.goto(`${origin}/?page=${name}`)
  return window
}

export async function closeTestPages() {
  await (await server)?.close()
  server = undefined
}

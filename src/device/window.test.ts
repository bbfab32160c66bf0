import { once } from 'node:events'
import { chmodSync, existsSync, mkdirSync, readFileSync, symlinkSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import type { DeviceKind } from './options'
import { temporaryFolder } from './platform/temporaryFolder.fixture'
import { closeWindow, openWindow } from './window'

let dataDir: string
const profile = () => join(dataDir, 'window')
const open = async (kind: DeviceKind = 'tv') => {
  const browser = await openWindow({ address: 'http://127.0.0.1:9/', kind, dataDir, locale: 'es-MX' })
  onTestFinished(() => closeWindow(browser!))
  return browser!
}

/** Puts a fake browser in the PATH: it shows nothing and keeps running. */
beforeEach(() => {
  dataDir = temporaryFolder()
  const browser = join(dataDir, 'chromium')
  writeFileSync(browser, '#!/bin/sh\nwhile :; do sleep 0.1; done\n')
  chmodSync(browser, 0o755)
  mkdirSync(profile())
  vi.stubEnv('PATH', `${dataDir}:${process.env.PATH}`)
  vi.stubEnv('DISPLAY', ':0')
  return () => vi.unstubAllEnvs()
})

test('closes the window that a killed player left behind before opening the next one', async () => {
  const abandoned = await open()
  const closed = once(abandoned, 'exit')
  symlinkSync(`host-${abandoned.pid}`, join(profile(), 'SingletonLock'))
  const next = await open()
  await closed
  expect(next.exitCode).toBeNull()
})

test('a lock that names another program does no harm, and keeps no window from opening', async () => {
  const lock = join(profile(), 'SingletonLock')
  symlinkSync(`former-name-${process.pid}`, lock)
  await open()
  expect(existsSync(lock)).toBe(false)
})

test('pages see the device’s language', async () => {
  const { spawnargs } = await open()
  expect(spawnargs).toContain('--accept-lang=es-MX,es')
})

test('a window reopens where it was left, unless it was that of another device', async () => {
  const sizeOf = async (kind: DeviceKind) =>
    (await open(kind)).spawnargs.find(argument => argument.startsWith('--window-size'))
  expect(await sizeOf('tablet')).toBe('--window-size=1080,700')

  // The browser's own format: nested by the parts of the address.
  const place = { left: 200, top: 60, right: 1100, bottom: 680, maximized: true }
  const preferences = join(profile(), 'Default/Preferences')
  mkdirSync(join(profile(), 'Default'))
  writeFileSync(
    preferences,
    JSON.stringify({ browser: { app_window_placement: { 127: { 0: { 0: { '1_/': place } } } } }, other: 1 }),
  )
  expect(await sizeOf('tablet')).toBeUndefined()
  expect(JSON.parse(readFileSync(preferences, 'utf8'))).toEqual({
    browser: { app_window_placement: { '127.0.0.1_/': place } },
    other: 1,
  })
  expect(await sizeOf('tablet')).toBeUndefined()
  expect(await sizeOf('phone')).toBe('--window-size=393,852')
})

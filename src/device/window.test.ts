import { once } from 'node:events'
import { chmodSync, existsSync, mkdirSync, symlinkSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { temporaryFolder } from './platform/temporaryFolder.fixture'
import { closeWindow, openWindow } from './window'

let dataDir: string
const profile = () => join(dataDir, 'window')
const open = async () => {
  const browser = await openWindow({ address: 'http://127.0.0.1:9/', kind: 'tv', dataDir, locale: 'es-MX' })
  onTestFinished(() => closeWindow(browser!))
  return browser!
}

/** A browser that shows nothing and stays. */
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

test('the window that a killed player left behind closes before the next one opens', async () => {
  const abandoned = await open()
  const closed = once(abandoned, 'exit')
  symlinkSync(`host-${abandoned.pid}`, join(profile(), 'SingletonLock'))
  const next = await open()
  await closed
  expect(next.exitCode).toBeNull()
})

test('a lock that names another program harms nobody, and keeps no window from opening', async () => {
  const lock = join(profile(), 'SingletonLock')
  symlinkSync(`former-name-${process.pid}`, lock)
  await open()
  expect(existsSync(lock)).toBe(false)
})

test('pages hear of the language of the device', async () => {
  const { spawnargs } = await open()
  expect(spawnargs).toContain('--accept-lang=es-MX,es')
})

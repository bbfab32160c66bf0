import { chmodSync, readFileSync, writeFileSync } from 'node:fs'
import { delimiter, join } from 'node:path'
import { afterEach, expect, test, vi } from 'vitest'
import { memoryPreferences } from '../../core/preferences'
import { readClipboard, writeClipboard } from './clipboard'
import { deviceProfile } from './deviceProfile'
import { openExternal } from './openExternal'
import { temporaryFolder } from './temporaryFolder.fixture'

afterEach(() => void vi.unstubAllEnvs())

/** Makes these scripts the only programs available, besides the shell's own. */
function installPrograms(programs: Record<string, string>) {
  const folder = temporaryFolder()
  for (const [name, script] of Object.entries(programs)) {
    writeFileSync(join(folder, name), `#!/bin/sh\ncd ${folder}\n${script}\n`)
    chmodSync(join(folder, name), 0o755)
  }
  vi.stubEnv('PATH', `${folder + delimiter}/nowhere`)
  return folder
}

test('writes text to the desktop’s clipboard and reads it from there', async () => {
  vi.stubEnv('WAYLAND_DISPLAY', '')
  vi.stubEnv('DISPLAY', ':9')
  // Like the real `xclip`, this one leaves a process behind that keeps its output open.
  installPrograms({
    xclip: `if [ "$3" = -in ]; then /bin/cat > text; /bin/sleep 5 & else /bin/cat text; fi`,
  })
  expect(await readClipboard()).toBe('')
  expect(await writeClipboard('http://tv.example/ñ\n$(id)')).toBe(true)
  expect(await readClipboard()).toBe('http://tv.example/ñ\n$(id)')
})

test('tells the window if no clipboard can be reached', async () => {
  vi.stubEnv('DISPLAY', ':9')
  installPrograms({})
  expect(await writeClipboard('text')).toBe(false)
  expect(await readClipboard()).toBeUndefined()
})

test('only opens web and mail addresses, and never through a shell', async () => {
  const folder = installPrograms({
    'xdg-open': 'echo "$#:$1" >> opened; [ "$1" != mailto:nobody@x.example ]',
  })
  const tried = [
    'https://tv.example/a?b=$(id)&c=;x y',
    'mailto:nobody@x.example',
    'file:///etc/passwd',
    'javascript:alert(1)',
    '--help',
    '',
  ]
  expect(await Promise.all(tried.map(openExternal))).toEqual([true, false, false, false, false, false])
  expect(readFileSync(join(folder, 'opened'), 'utf8').trim().split('\n').sort()).toEqual([
    '1:https://tv.example/a?b=$(id)&c=;x%20y',
    '1:mailto:nobody@x.example',
  ])
  installPrograms({})
  expect(await openExternal('https://tv.example')).toBe(false)
})

test.each([
  [{ TELVANE_LOCALE: 'es-MX', LANG: 'en_US.UTF-8' }, 'es-MX'],
  [{ LANG: 'es_ES.UTF-8' }, 'es-ES'],
  [{ LC_ALL: '', LC_MESSAGES: 'ca_ES@valencia' }, 'ca-ES'],
  [{ TELVANE_LOCALE: '¡', LANG: 'de_DE' }, 'de-DE'],
  [{ LC_ALL: 'C.UTF-8', LANG: 'es_ES' }, 'en-US'],
  [{}, 'en-US'],
])('with %o the device speaks %s', (environment, locale) => {
  const options = { kind: 'tv', manufacturer: 'Amazon' }
  expect(deviceProfile(options, memoryPreferences(), environment)).toMatchObject({ isTvDevice: true, locale })
})

test('a device keeps its id', () => {
  const preferences = memoryPreferences()
  const options = { kind: 'phone', manufacturer: '' }
  const { id } = deviceProfile(options, preferences)
  expect(id).toMatch(/^[0-9A-F]{16}$/)
  expect(deviceProfile(options, preferences).id).toBe(id)
})

import { mkdirSync, readdirSync, readFileSync, statSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test, vi } from 'vitest'
import { kill, startProcess } from './childProcess.fixture'
import { StoredPreferences, WindowPreferences } from './preferences'
import { temporaryFolder } from './temporaryFolder.fixture'

const newFile = () => join(temporaryFolder(), 'preferences.json')

test('preferences of every type survive a restart', async () => {
  const file = newFile()
  const preferences = await StoredPreferences.open(file)
  const groups = ['Cine', 'Ñandú 📺']
  const saved = [
    preferences.set('app_locale', 'es'),
    preferences.set('muted', false),
    preferences.set('tab', 3),
    preferences.set('groups', groups),
    preferences.set('gone', 'x'),
    preferences.remove('gone'),
  ]
  groups.push('added afterwards')
  await Promise.all(saved)

  const again = await StoredPreferences.open(file)
  expect(await new WindowPreferences(again).all()).toEqual({
    app_locale: 'es',
    muted: false,
    tab: 3,
    groups: ['Cine', 'Ñandú 📺'],
  })
  expect(statSync(file).mode & 0o777).toBe(0o600)
})

test('a list that a reader changes and sets again is saved', async () => {
  const file = newFile()
  const preferences = await StoredPreferences.open(file)
  await preferences.set('recent', ['a'])
  const recent = preferences.get('recent') as string[]
  recent.push('b')
  await preferences.set('recent', recent)
  expect((await StoredPreferences.open(file)).get('recent')).toEqual(['a', 'b'])
})

test('a kill at any moment loses no preference that was reported as saved', { timeout: 30_000 }, async () => {
  const file = newFile()
  const source = `
    import { StoredPreferences } from '${join(import.meta.dirname, 'preferences')}'
    const preferences = await StoredPreferences.open(process.argv[2])
    for (let round = (preferences.get('round') ?? 0) + 1; ; round++) {
      await Promise.all([preferences.set('round', round), preferences.set('filler', String(round).repeat(20_000))])
      process.stdout.write(round + ' ')
    }`
  let reported = 0
  for (const pauseMs of [0, 7, 31]) {
    const before = reported
    const child = await startProcess(source, file)
    child.stdout!.on('data', text => {
      reported = Number(String(text).trim().split(' ').at(-1))
    })
    await vi.waitFor(() => expect(reported).toBeGreaterThan(before))
    await new Promise(resolve => setTimeout(resolve, pauseMs))
    await kill(child)
    const preferences = await StoredPreferences.open(file)
    expect(preferences.get('round')).toBeGreaterThanOrEqual(reported)
    expect(preferences.get('filler')).toBe(String(preferences.get('round')).repeat(20_000))
  }
})

test('keeps an unreadable file instead of overwriting it', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  const file = newFile()
  writeFileSync(file, '{"app_locale": "es", "favou')
  const preferences = await StoredPreferences.open(file)
  await preferences.set('app_locale', 'en')
  const kept = readdirSync(join(file, '..')).find(name => name.includes('unreadable'))
  expect(readFileSync(join(file, '..', kept!), 'utf8')).toBe('{"app_locale": "es", "favou')
  expect((await StoredPreferences.open(file)).get('app_locale')).toBe('en')
})

test('reports a failed write, and makes up for it with the next change', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const folder = temporaryFolder()
  const preferences = await StoredPreferences.open(join(folder, 'missing', 'preferences.json'))
  await expect(preferences.set('a', 1)).rejects.toThrow('ENOENT')
  mkdirSync(join(folder, 'missing'))
  await preferences.set('a', 1)
  expect((await StoredPreferences.open(join(folder, 'missing', 'preferences.json'))).get('a')).toBe(1)
})

test('a window hears of changes made elsewhere, but not of its own, and of none after it has closed', async () => {
  const preferences = await StoredPreferences.open(newFile())
  const window = new WindowPreferences(preferences)
  const heard: unknown[] = []
  const subscription = await window.subscribe(change => heard.push(change))
  await window.set('tab', 1)
  await preferences.set('tab', 1)
  await preferences.set('tab', 2)
  await new WindowPreferences(preferences).remove('tab')
  subscription[Symbol.dispose]()
  await preferences.set('tab', 3)
  expect(heard).toEqual([{ key: 'tab', value: 2 }, { key: 'tab' }])
})

test('a window can’t store anything that isn’t a preference', async () => {
  const window = new WindowPreferences(await StoredPreferences.open(newFile()))
  for (const value of [null, undefined, Number.NaN, { a: 1 }, [1]]) {
    await expect(window.set('x', value as never)).rejects.toThrow(TypeError)
  }
  expect(await window.all()).toEqual({})
})

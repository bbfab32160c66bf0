/*
 * Checks the key store on files in a temporary folder: which keys it accepts, when it hands them
 * out and what it tells its listeners. `openKeys` returns the store with the preferences and the
 * signed-in account it uses, so that a test can look behind it or switch accounts. The store reads
 * its state asynchronously after a change, so the first test pauses between steps.
 */
import { expect, test } from 'vitest'
import { StoredPreferences } from '../platform/preferences'
import { SecretStore } from '../platform/secrets'
import { temporaryFolder } from '../platform/temporaryFolder.fixture'
import { AiKeyStore } from './AiKeyStore'
import type { AiState } from './api'

/**
 * 24 characters, the shortest length accepted: one fewer is refused below.
 */
const key = `AIza${'k'.repeat(20)}`

async function openKeys() {
  const folder = temporaryFolder()
  const secrets = new SecretStore(folder)
  const preferences = await StoredPreferences.open(`${folder}/preferences.json`)
  // The store asks for the account through a function, so changing `uid` later acts as signing in
  // with another account.
  const signedIn = { uid: 'eva' }
  return { keys: new AiKeyStore(secrets, preferences, () => signedIn), preferences, signedIn }
}

test('uses the key while the switch is on, and reports each change', async () => {
  const { keys, preferences } = await openKeys()
  const heard: AiState[] = []
  // Without this pause, two quick changes could both report the later state.
  const settled = () => new Promise(resolve => setTimeout(resolve, 5))
  const line = await keys.onAiStateChange(state => heard.push(state))
  await settled()
  await keys.saveUserGeminiKey(key)
  await settled()
  expect(await keys.getActiveGeminiKey()).toBe(key)
  await keys.setGeminiExpansionEnabled(false)
  await settled()
  expect(await keys.getActiveGeminiKey()).toBeUndefined()
  expect(await keys.getSavedGeminiKey()).toBe(key)
  await keys.removeUserGeminiKey()
  await settled()
  expect(heard).toEqual([
    { hasValidKey: false, isExpansionEnabled: true, isResting: false },
    { hasValidKey: true, isExpansionEnabled: true, isResting: false },
    { hasValidKey: true, isExpansionEnabled: false, isResting: false },
    { hasValidKey: false, isExpansionEnabled: false, isResting: false },
  ])
  // The key belongs in the secret store only, so no preference may contain it.
  expect(JSON.stringify(preferences.keys().map(name => preferences.get(name)))).not.toContain(key)

  line[Symbol.dispose]()
  await keys.saveUserGeminiKey(key)
  await settled()
  expect(heard).toHaveLength(4)
})

test.each([[key.slice(0, -1)], [`${key} `], [`${key}.x`], [`${key}\n`], [`AIz_${'k'.repeat(30)}`], ['']])(
  'refuses "%s" as a key',
  async text => {
    const { keys } = await openKeys()
    await keys.saveUserGeminiKey(key)
    await expect(keys.saveUserGeminiKey(text)).rejects.toThrow('La clave debe comenzar por AIza...')
    // The format is checked before anything is written, so the earlier key survives.
    expect(await keys.getSavedGeminiKey()).toBe(key)
  },
)

test('deleting an account removes its own key, but nobody else’s', async () => {
  const { keys, signedIn } = await openKeys()
  await keys.saveUserGeminiKey(key)
  // The owner was stored together with the key, so it is still eva after this.
  signedIn.uid = 'hugo'
  await keys.removeKeyOf('hugo')
  expect(await keys.getSavedGeminiKey()).toBe(key)
  await keys.removeKeyOf('eva')
  expect(await keys.getSavedGeminiKey()).toBeUndefined()
})

test('offers a key on the clipboard unless it is the stored one', async () => {
  const { keys } = await openKeys()
  expect(await keys.isNewGeminiKey(` ${key}\n`)).toBe(true)
  await keys.saveUserGeminiKey(key)
  expect(await keys.isNewGeminiKey(` ${key}\n`)).toBe(false)
  expect(await keys.isNewGeminiKey('anything')).toBe(false)
})

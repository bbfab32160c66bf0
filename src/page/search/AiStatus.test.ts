/*
 * Checks that two `AiStatus` objects on one key store stay in step, through saving a key, resting,
 * waking and switching off.
 */
import { expect, test, vi } from 'vitest'
import { memorySecrets } from '../../device/data/store.fixture'
import { StoredPreferences } from '../../device/platform/preferences'
import { temporaryFolder } from '../../device/platform/temporaryFolder.fixture'
import { AiKeyStore } from '../../device/search/AiKeyStore'
import { AiStatus } from './AiStatus'

test('every screen follows the key, its switch and the rests of the model, wherever they begin', async () => {
  const preferences = await StoredPreferences.open(`${temporaryFolder()}/preferences.json`)
  const keys = new AiKeyStore(memorySecrets(), preferences)
  // Neither object knows the other, so a change can only reach both through the store.
  const [one, other] = [new AiStatus(keys), new AiStatus(keys)]
  const uses = () => [one.use, other.use]
  expect(uses()).toEqual(['none', 'none'])
  await keys.saveUserGeminiKey(`AIza${'k'.repeat(20)}`)
  // Changes are reported asynchronously, so the test waits for them.
  await vi.waitFor(() => expect(uses()).toEqual(['active', 'active']))
  keys.setResting(true)
  await vi.waitFor(() => expect(uses()).toEqual(['resting', 'resting']))
  keys.setResting(false)
  await vi.waitFor(() => expect(uses()).toEqual(['active', 'active']))
  // Not awaited yet, because the next line checks that the caller's own status changes at once,
  // before the store has answered.
  const saved = one.setExpansionEnabled(false)
  expect(one.use).toBe('paused')
  await vi.waitFor(() => expect(uses()).toEqual(['paused', 'paused']))
  await saved
})

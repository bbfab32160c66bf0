import { expect, test, vi } from 'vitest'
import { memorySecrets } from '../../device/data/store.fixture'
import { StoredPreferences } from '../../device/platform/preferences'
import { temporaryFolder } from '../../device/platform/temporaryFolder.fixture'
import { AiKeyStore } from '../../device/search/AiKeyStore'
import { AiStatus } from './AiStatus'

test('every screen follows the key and its switch, wherever they are changed', async () => {
  const preferences = await StoredPreferences.open(`${temporaryFolder()}/preferences.json`)
  const keys = new AiKeyStore(memorySecrets(), preferences)
  const [one, other] = [new AiStatus(keys), new AiStatus(keys)]
  const states = () => [one.isActive, other.isActive, other.hasValidKey]
  expect(states()).toEqual([false, false, false])
  await keys.saveUserGeminiKey(`AIza${'k'.repeat(20)}`)
  await vi.waitFor(() => expect(states()).toEqual([true, true, true]))
  const saved = one.setExpansionEnabled(false)
  expect(one.isActive).toBe(false)
  await vi.waitFor(() => expect(states()).toEqual([false, false, true]))
  await saved
})

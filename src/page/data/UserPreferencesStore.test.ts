import { autorun } from 'mobx'
import { expect, test, vi } from 'vitest'
import { memoryPreferences } from '../../core/preferences'
import { userPreferencesKey } from '../../core/userPreferences'
import { UserPreferencesStore } from './UserPreferencesStore'

test('applies all simultaneous changes, and redraws only the readers of what changed', async () => {
  const preferences = memoryPreferences()
  const store = new UserPreferencesStore(preferences)
  let drawn = 0
  const stop = autorun(() => {
    void store.current.pipEnabled
    drawn++
  })
  await Promise.all([
    store.update({ quickZapping: true }),
    store.update(({ lastTvLiveGroup }) => ({ lastTvLiveGroup: `${lastTvLiveGroup}A` })),
    store.update(({ lastTvLiveGroup }) => ({ lastTvLiveGroup: `${lastTvLiveGroup}B` })),
  ])
  stop()
  expect(drawn).toBe(1)
  expect(new UserPreferencesStore(preferences).current).toEqual({ ...store.current })
  expect(store.current).toMatchObject({ quickZapping: true, lastTvLiveGroup: 'AB', pipEnabled: true })
})

test("keeps a copy of a record that can't be read", async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  const preferences = memoryPreferences({ [userPreferencesKey]: '{"favoriteStreamIds":["a"' })
  const store = new UserPreferencesStore(preferences)
  expect(store.current.favoriteStreamIds).toEqual([])
  await store.update({ immersiveMode: true })
  expect(preferences.get(`${userPreferencesKey}.unreadable`)).toBe('{"favoriteStreamIds":["a"')
  expect(new UserPreferencesStore(preferences).current.immersiveMode).toBe(true)
})

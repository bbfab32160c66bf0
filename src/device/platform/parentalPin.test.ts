import { expect, test } from 'vitest'
import { memoryPreferences } from '../../core/preferences'
import { userPreferencesKey } from '../../core/userPreferences'
import { memorySecrets } from '../data/store.fixture'
import { ParentalPin } from './parentalPin'

test('moves a PIN that an old version stored in the preferences to the secure store', async () => {
  const stored = { quickZapping: true, parentalPin: '0427' }
  const preferences = memoryPreferences({ [userPreferencesKey]: JSON.stringify(stored) })
  const pin = new ParentalPin(memorySecrets())
  await pin.takeFrom(preferences)
  expect(await pin.matches('0427')).toBe(true)
  expect(JSON.parse(preferences.get(userPreferencesKey) as string)).toEqual({ ...stored, parentalPin: '' })
})

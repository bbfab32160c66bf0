import { expect, test } from 'vitest'
import { flagPreference, memoryPreferences, textPreference } from './preferences'

test('a preference of another type than requested counts as missing', async () => {
  const preferences = memoryPreferences({ app_locale: 'es' })
  expect(flagPreference(preferences, 'app_locale')).toBeUndefined()
  expect(textPreference(preferences, 'app_locale')).toBe('es')
})

import { expect, test } from 'vitest'
import { lastEmailKey } from '../../core/account/lastEmail'
import { memoryPreferences } from '../../core/preferences'
import { chooseLastEmail } from './lastEmail'

test('each service suggests the address that it knows', async () => {
  const preferences = memoryPreferences({ [lastEmailKey]: 'ana@example.com' })
  const emailAt = async (service: string) => {
    await chooseLastEmail(preferences, service)
    return preferences.get(lastEmailKey)
  }
  expect(await emailAt('own')).toBe('ana@example.com')
  expect(await emailAt('http://cloud')).toBe('')
  await preferences.set(lastEmailKey, 'eva@example.com')
  expect(await emailAt('own')).toBe('ana@example.com')
  expect(await emailAt('http://cloud')).toBe('eva@example.com')
})

/*
 * Checks, with preferences and secrets from in-memory helpers, how the suggested address follows a
 * change of service and when a shared service is offered again.
 */
import { expect, test } from 'vitest'
import { lastEmailKey } from '../../core/account/lastEmail'
import { memoryPreferences } from '../../core/preferences'
import { memorySecrets } from './cloud.fixture'
import { chooseLastEmail, lastSharedService } from './lastEmail'
import { secretKeyOf } from './TelvaneCloud'

test('each service suggests the address that it knows', async () => {
  const preferences = memoryPreferences({ [lastEmailKey]: 'ana@example.com' })
  const emailAt = async (service: string) => {
    await chooseLastEmail(preferences, service)
    return preferences.get(lastEmailKey)
  }
  // No service was recorded before, so the address stays and only "own" is noted.
  expect(await emailAt('own')).toBe('ana@example.com')
  // The switch files ana's address under "own"; nothing is filed for this service yet.
  expect(await emailAt('http://cloud')).toBe('')
  await preferences.set(lastEmailKey, 'eva@example.com')
  expect(await emailAt('own')).toBe('ana@example.com')
  expect(await emailAt('http://cloud')).toBe('eva@example.com')
})

test('a shared service is used again as long as the user is signed in there', async () => {
  const secrets = memorySecrets()
  const preferences = memoryPreferences()
  for (const service of ['own', 'http://cloud/', 'firebase:project.json']) {
    await secrets.write(secretKeyOf(service), 'a token')
    await chooseLastEmail(preferences, service)
    // All three have a token, but only an address starting with "http" qualifies.
    expect(await lastSharedService(preferences, secrets)).toBe(
      service === 'http://cloud/' ? service : undefined,
    )
  }
  // The loop ended with the Firebase project, so the shared service must be chosen again.
  await chooseLastEmail(preferences, 'http://cloud/')
  await secrets.remove(secretKeyOf('http://cloud/'))
  expect(await lastSharedService(preferences, secrets)).toBeUndefined()
})

import { autorun } from 'mobx'
import { expect, test } from 'vitest'
import { memoryPreferences } from '../../../core/preferences'
import { appLanguage, bilingual, deviceLocale, formatCount, LocaleController } from './LocaleController'

const started = (device: string[], stored?: string) => {
  const preferences = memoryPreferences(stored ? { app_locale: stored } : {})
  const controller = new LocaleController(preferences, () => device)
  controller.load()
  return { controller, preferences }
}

test.each([
  [['es-MX', 'en'], undefined, 'es'],
  [['en-GB'], undefined, 'en'],
  [['fr', 'es'], undefined, 'es'],
  [['fr'], undefined, 'en'],
  [['es'], 'en', 'en'],
])('a device in %j with %s selected uses %s', (device, stored, language) => {
  started(device, stored)
  expect(appLanguage()).toBe(language)
})

test('keeps a selected language, and returns to the device’s language as soon as it is cleared', async () => {
  const { controller, preferences } = started(['es'])
  const shown: string[] = []
  const stop = autorun(() => shown.push(bilingual('Inicio', 'Home')))
  await controller.setAppLocale('en')
  expect(preferences.get('app_locale')).toBe('en')
  await controller.clearAppLocale()
  expect(preferences.get('app_locale')).toBeUndefined()
  expect(shown).toEqual(['Inicio', 'Home', 'Inicio'])
  stop()
})

test('shows the new language even if it can’t be stored', async () => {
  const full = { ...memoryPreferences(), set: () => Promise.reject(new Error('disk full')) }
  const controller = new LocaleController(full, () => ['es'])
  await expect(controller.setAppLocale('en')).rejects.toThrow('disk full')
  expect(appLanguage()).toBe('en')
})

test('prefers the viewer’s language, then the device’s, then the browser’s', async () => {
  const { controller } = started(['en-GB'])
  controller.setDeviceLocale('es-MX')
  expect([appLanguage(), deviceLocale()]).toEqual(['es', 'es-MX'])
  await controller.setAppLocale('en')
  expect(appLanguage()).toBe('en')
  controller.setDeviceLocale(undefined)
})

test('separates thousands, even in four-digit numbers', async () => {
  const { controller } = started(['es'])
  expect(formatCount(2500)).toBe('2.500')
  await controller.setAppLocale('en')
  expect(formatCount(1234567)).toBe('1,234,567')
})

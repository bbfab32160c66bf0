import { expect, test, vi } from 'vitest'
import { ManualClock } from '../../core/clock'
import { openCatalog } from './catalog.fixture'
import { ParentalControl } from './ParentalControl'
import type { UserPreferencesStore } from './UserPreferencesStore'

test('accepts only the stored PIN, and locks again when switched off', async () => {
  const { catalog, restart, preferences } = await openCatalog()
  const { parental } = catalog
  await parental.setParentalControl(true)
  expect(await parental.isRightPin('')).toBe(false)

  await parental.setParentalControl(true, '0427')
  expect([await parental.isRightPin('0427'), await parental.isRightPin('427')]).toEqual([true, false])
  parental.unlock()
  const again = restart()
  await again.listsChanged()
  expect(again.parental).toMatchObject({ isEnabled: true, hasPin: true, isUnlocked: false })
  expect(JSON.stringify(preferences.keys().map(key => preferences.get(key)))).not.toContain('0427')

  await parental.setParentalControl(false)
  expect(parental).toMatchObject({ isEnabled: false, hasPin: true, isUnlocked: false })
})

test('locks again 4 hours after the last use, or when the clock is set back', () => {
  const clock = new ManualClock()
  const pin = {
    exists: async () => true,
    matches: async () => true,
    set: async () => {},
    remove: async () => {},
  }
  const parental = new ParentalControl({} as UserPreferencesStore, pin, clock)
  const hours = 60 * 60_000
  const isUnlockedAfter = (ms: number) => {
    clock.advance(ms)
    return parental.isUnlocked
  }
  expect(parental.isUnlocked).toBe(false)
  parental.unlock()
  expect(isUnlockedAfter(3 * hours)).toBe(true)
  parental.unlock()
  expect(isUnlockedAfter(3 * hours)).toBe(true)
  expect(isUnlockedAfter(hours)).toBe(false)
  parental.unlock()
  vi.spyOn(clock, 'now').mockReturnValue(0)
  expect(parental.isUnlocked).toBe(false)
})

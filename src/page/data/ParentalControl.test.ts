import { expect, test } from 'vitest'
import { openCatalog } from './catalog.fixture'

test('only the stored PIN is right, and switching off locks again', async () => {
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

/*
 * Checks which provider `findProviderForItem` picks from two lists.
 */
import { expect, test } from 'vitest'
import { findProviderForItem, newProvider } from './provider'

test.each([
  ['of a list', 1, 'Casa'],
  ['of a list that was deleted', 9, undefined],
  ['that names no list', null, 'Trabajo'],
])('an item %s (%s) is opened with the account of %s', (_, providerId, name) => {
  // Only "Trabajo", with id 2, is active: null leads to it, the unknown id 9 doesn't.
  const providers = ['Casa', 'Trabajo'].map((name, i) => ({
    ...newProvider({ isM3u: true, name, isActive: i === 1 }),
    id: i + 1,
  }))
  expect(findProviderForItem(providers, { providerId })?.name).toBe(name)
})

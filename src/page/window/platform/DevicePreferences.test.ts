import { autorun } from 'mobx'
import { expect, test, vi } from 'vitest'
import type { PreferenceValue } from '../../../core/preferences'
import type { PreferenceChange, PreferencesApi } from '../../../device/api'
import { DevicePreferences } from './DevicePreferences'

function fakeDevice(stored: Record<string, PreferenceValue>) {
  let tell: (change: PreferenceChange) => void = () => {}
  const device: PreferencesApi = {
    all: async () => ({ ...stored }),
    set: vi.fn(async () => {}),
    remove: vi.fn(async () => {}),
    async subscribe(listener) {
      tell = listener
      return { [Symbol.dispose]() {} }
    },
  }
  return { device, tell: (change: PreferenceChange) => tell(change) }
}

test('shows local changes immediately, and those of the device when they arrive', async () => {
  const { device, tell } = fakeDevice({ groups: ['a'], tab: 1 })
  const preferences = new DevicePreferences(device)
  await preferences.load()
  const seen: unknown[] = []
  autorun(() => seen.push(preferences.get('tab')))

  const groups = preferences.get('groups') as string[]
  groups.push('b')
  void preferences.set('groups', groups)
  expect(preferences.get('groups')).toEqual(['a', 'b'])
  expect(device.set).toHaveBeenCalledWith('groups', ['a', 'b'])

  void preferences.set('tab', 2)
  tell({ key: 'tab', value: 3 })
  void preferences.remove('tab')
  expect(seen).toEqual([1, 2, 3, undefined])
  expect(preferences.keys()).toEqual(['groups'])
})

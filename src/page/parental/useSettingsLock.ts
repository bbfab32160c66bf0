import { useEffect, useState } from 'react'
import { useAppObjects } from '../window/AppObjects'
import { windowLayout } from '../window/layout'
import { useSectionVisits } from '../window/SectionScope'
import { SettingsLock } from './SettingsLock'

/**
 * If the settings are protected, asks the user to unlock them whenever they become visible, and locks them again when
 * they are hidden.
 */
export function useSettingsLock(): SettingsLock {
  const app = useAppObjects()
  const [lock] = useState(() => new SettingsLock(app, windowLayout.isTvDevice))
  useEffect(() => void lock.unlock(), [lock])
  useSectionVisits({ onHidden: lock.lock, onShownAgain: lock.unlock })
  return lock
}

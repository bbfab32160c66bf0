import { useEffect, useState } from 'react'
import { useAppObjects } from '../window/AppObjects'
import { windowLayout } from '../window/layout'
import { useSectionVisits } from '../window/SectionScope'
import { SettingsLock } from './SettingsLock'

/** Asks whenever the settings come into sight, and locks them again when they have gone. */
export function useSettingsLock(): SettingsLock {
  const app = useAppObjects()
  const [lock] = useState(() => new SettingsLock(app, windowLayout.isTvDevice))
  useEffect(() => void lock.unlock(), [lock])
  useSectionVisits({ onHidden: lock.lock, onShownAgain: lock.unlock })
  return lock
}

import { createContext, useContext } from 'react'
import type { Preferences } from '../../core/preferences'
import type { DeviceApi } from '../../device/api'
import type { CurrentUser } from '../account/CurrentUser'
import type { CatalogState } from '../data/CatalogState'
import type { SeriesInfoCache } from '../details/SeriesInfoCache'
import type { Downloads } from '../downloads/Downloads'
import type { AiStatus } from '../search/AiStatus'
import type { ImportNotifier } from '../sources/imports/ImportNotifier'
import type { SetupGateState } from '../sources/SetupGateState'
import type { XmlEpgService } from '../sources/XmlEpgService'
import type { LocaleController } from './language'
import type { ColorPresetController } from './theme/ColorPresetController'

/** Objects created once at start-up for the whole window. */
export interface AppObjects {
  device: DeviceApi
  preferences: Preferences
  currentUser: CurrentUser
  catalog: CatalogState
  imports: ImportNotifier
  downloads: Downloads
  guide: XmlEpgService
  aiStatus: AiStatus
  seriesInfo: SeriesInfoCache
  colorPreset: ColorPresetController
  locale: LocaleController
  setupGate: SetupGateState
}

export const AppObjectsContext = createContext<AppObjects | undefined>(undefined)

export function useAppObjects(): AppObjects {
  const objects = useContext(AppObjectsContext)
  if (!objects) throw new Error('useAppObjects was called outside AppObjectsContext')
  return objects
}

export const useCatalog = (): CatalogState => useAppObjects().catalog

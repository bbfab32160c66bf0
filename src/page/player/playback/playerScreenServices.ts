import type { WatchProgressRecord } from '../../../core/catalog'
import { systemClock } from '../../../core/clock'
import type { CatalogState } from '../../data/CatalogState'
import { checkParentalForItem, needsParentalUnlock } from '../../parental/checkParentalForItem'
import { voiceSearch } from '../../ui/voice/VoiceSearchService'
import type { AppObjects } from '../../window/AppObjects'
import { PlayerController } from '../PlayerController'
import type { ParentalLock } from './ChannelZapping'
import type { PlaybackServices } from './ScreenPlayback'

/** What every player screen needs of the program around it. */
export interface PlayerScreenServices extends PlaybackServices {
  catalog: Pick<CatalogState, 'preferences' | 'updateUserPreferences' | 'favorites'>
  /** Into the history alone. */
  saveWatchProgress(record: WatchProgressRecord): Promise<void>
  parental: ParentalLock
}

export const playerScreenServices = (app: AppObjects): PlayerScreenServices => ({
  catalog: app.catalog,
  parental: {
    isLocked: channel => needsParentalUnlock(app, channel),
    maySee: channel => checkParentalForItem(app, channel),
  },
  clock: systemClock,
  createPlayer: () => PlayerController.create(app.device.player),
  // The microphone may still hold the sound.
  othersClosed: () => Promise.all([PlayerController.othersClosed(), voiceSearch.cancelListening()]),
  saveWatchProgress: record => app.device.data.saveWatchProgress(record),
})

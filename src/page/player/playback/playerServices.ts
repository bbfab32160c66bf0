import { systemClock } from '../../../core/clock'
import { checkParentalForItem, needsParentalUnlock } from '../../parental/checkParentalForItem'
import { voiceSearch } from '../../ui/voice/VoiceSearchService'
import type { AppObjects } from '../../window/AppObjects'
import { fullScreen } from '../../window/platform/fullScreen'
import { PlayerController } from '../PlayerController'
import type { PlayerServices } from './PlayerRun'

/** The parts of the app that a player uses. */
export const playerServices = (app: AppObjects): PlayerServices => ({
  preferences: app.preferences,
  fullScreen,
  catalog: app.catalog,
  parental: {
    isLocked: channel => needsParentalUnlock(app, channel),
    maySee: channel => checkParentalForItem(app, channel),
  },
  findItemToday: item => app.device.data.findItemToday(item),
  clock: systemClock,
  createPlayer: () => PlayerController.create(app.device.player),
  // Voice search may still be using the sound device.
  othersClosed: () => Promise.all([PlayerController.othersClosed(), voiceSearch.cancelListening()]),
  accountProblem: providerId => app.device.sources.accountProblem(providerId),
  saveWatchProgress: record => app.device.data.saveWatchProgress(record),
  saveProgress: record => app.device.data.saveWatchProgress(record),
})

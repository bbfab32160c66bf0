import { systemClock } from '../../../core/clock'
import { checkParentalForItem, needsParentalUnlock } from '../../parental/checkParentalForItem'
import { voiceSearch } from '../../search/voice/VoiceSearchService'
import { guideChannelOf } from '../../sources/XmlEpgService'
import type { AppObjects } from '../../window/AppObjects'
import { windowLayout } from '../../window/layout/windowLayout'
import { PlayerController } from '../PlayerController'
import { saveProgressEverywhere } from '../WatchProgressSaver'
import type { ScreenServices } from './VideoPlayerState'

/** What the player screen needs of the program around it. */
export const screenServices = (app: AppObjects): ScreenServices => {
  const { device, catalog, guide } = app
  return {
    catalog,
    parental: {
      isLocked: channel => needsParentalUnlock(app, channel),
      maySee: channel => checkParentalForItem(app, channel),
    },
    clock: systemClock,
    createPlayer: () => PlayerController.create(device.player),
    // The microphone may still hold the sound.
    othersClosed: () => Promise.all([PlayerController.othersClosed(), voiceSearch.cancelListening()]),
    saveWatchProgress: record => device.data.saveWatchProgress(record),
    saveProgress: saveProgressEverywhere(device),
    currentProgramme: async channel => (await guide.currentXmltvProgramme(guideChannelOf(channel)))?.title,
    isTvLayout: () => windowLayout.layout.tvLayout,
  }
}

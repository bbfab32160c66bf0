import { guideChannelOf } from '../../sources/XmlEpgService'
import type { AppObjects } from '../../window/AppObjects'
import { playerScreenServices } from '../playback/playerScreenServices'
import { saveProgressEverywhere } from '../WatchProgressSaver'
import type { ScreenServices } from './VideoPlayerState'

/** What the player of phones and tablets needs of the program around it. */
export const screenServices = (app: AppObjects): ScreenServices => ({
  ...playerScreenServices(app),
  saveProgress: saveProgressEverywhere(app.device),
  currentProgramme: async channel => (await app.guide.currentXmltvProgramme(guideChannelOf(channel)))?.title,
})

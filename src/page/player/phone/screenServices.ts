import type { AppObjects } from '../../window/AppObjects'
import type { PlayerServices } from '../playback/PlayerRun'
import { playerServices } from '../playback/playerServices'
import { saveProgressEverywhere } from '../WatchProgressSaver'

/**
 * Services for phones and tablets. Unlike on TVs, progress is also saved in the user's account, and the current
 * programme is shown.
 */
export const screenServices = (app: AppObjects): PlayerServices => ({
  ...playerServices(app),
  saveProgress: saveProgressEverywhere(app.device),
  currentProgramme: async channel => (await app.guide.programmeOn(channel))?.title,
})

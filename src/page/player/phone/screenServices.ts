import type { AppObjects } from '../../window/AppObjects'
import type { PlayerServices } from '../playback/PlayerRun'
import { playerServices } from '../playback/playerServices'
import { saveProgressEverywhere } from '../WatchProgressSaver'

/** Phones and tablets also save progress in the user's account, and show the current programme. */
export const screenServices = (app: AppObjects): PlayerServices => ({
  ...playerServices(app),
  saveProgress: saveProgressEverywhere(app.device),
  currentProgramme: async channel => (await app.guide.programmeOn(channel))?.title,
})

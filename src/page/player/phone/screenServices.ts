import type { AppObjects } from '../../window/AppObjects'
import type { PlayerServices } from '../playback/PlayerRun'
import { playerServices } from '../playback/playerServices'
import { saveProgressEverywhere } from '../WatchProgressSaver'

/** Phones and tablets also tell the user's account what was watched, and show what is on air. */
export const screenServices = (app: AppObjects): PlayerServices => ({
  ...playerServices(app),
  saveProgress: saveProgressEverywhere(app.device),
  currentProgramme: async channel => (await app.guide.programmeOn(channel))?.title,
})

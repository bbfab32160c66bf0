import { openPage } from '../../ui/routes'
import { FirstListSetupScreen } from './FirstListSetupScreen'
import { PlaylistManagerScreen } from './PlaylistManagerScreen'

/** Shows the user's lists above everything. It closes by itself once another list is in use. */
export const openPlaylistManager = (): Promise<void> =>
  openPage<void>(close => <PlaylistManagerScreen onFinished={close} />)

/** For who has no list yet. It closes by itself once there is one. */
export const openFirstListSetup = (): Promise<void> =>
  openPage<void>(close => <FirstListSetupScreen onFinished={close} />)

import { openPage } from '../../ui/routes'
import { FirstListSetupScreen } from './FirstListSetupScreen'
import { PlaylistManagerScreen } from './PlaylistManagerScreen'

/** Shows the user's lists on top of everything. Closes automatically once another list is in use. */
export const openPlaylistManager = (): Promise<void> =>
  openPage<void>(close => <PlaylistManagerScreen onFinished={close} />)

/** For users without a list. Closes automatically once there is one. */
export const openFirstListSetup = (): Promise<void> =>
  openPage<void>(close => <FirstListSetupScreen onFinished={close} />)

import { openPage } from '../../ui/routes'
import { FirstListSetupScreen } from './FirstListSetupScreen'
import { PlaylistManagerScreen } from './PlaylistManagerScreen'

/** Opens the playlist manager above any screen. It closes automatically once the user has switched to a list. */
export const openPlaylistManager = (): Promise<void> =>
  openPage<void>(close => <PlaylistManagerScreen onFinished={close} />)

/** Opens the form for the first list. It closes automatically once the list is imported. */
export const openFirstListSetup = (): Promise<void> =>
  openPage<void>(close => <FirstListSetupScreen onFinished={close} />)

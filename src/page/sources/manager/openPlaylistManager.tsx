import { openPage } from '../../ui/routes'
import { PlaylistManagerScreen } from './PlaylistManagerScreen'

/** Shows the user's lists above everything. It closes by itself once another list is in use. */
export const openPlaylistManager = (): Promise<void> =>
  openPage<void>(close => <PlaylistManagerScreen onFinished={close} />)

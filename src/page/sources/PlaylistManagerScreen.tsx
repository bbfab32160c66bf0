import { SectionPlaceholder } from '../app/SectionPlaceholder'

interface Props {
  /** A page closes itself with it; the session gate goes on by itself. */
  onFinished?: () => void
}

/** The user's lists; the session gate shows it to who has none yet. */
export const PlaylistManagerScreen = (_: Props) => <SectionPlaceholder icon="playlist" name="Mis listas" />

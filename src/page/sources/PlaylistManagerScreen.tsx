import { SectionPlaceholder } from '../app/SectionPlaceholder'

/** The user's lists; the session gate shows it to who has none yet. */
export const PlaylistManagerScreen = () => <SectionPlaceholder icon="playlist" name="Mis listas" />

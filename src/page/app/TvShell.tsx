import { SectionPlaceholder } from './SectionPlaceholder'

/** The frame of the TV layout. */
export const TvShell = () => <SectionPlaceholder icon="home" name="Home" />

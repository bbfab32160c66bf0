import { SectionPlaceholder } from './SectionPlaceholder'

/** The frame of phone and tablet. */
export const MainShell = () => <SectionPlaceholder icon="home" name="INICIO" />

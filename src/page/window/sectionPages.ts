/** Sections that can also open as a page above another one, with a way back. */
export interface SectionPages {
  discover(): Promise<void>
  settings(inSight?: 'playerOptions'): Promise<void>
}

let pages: SectionPages | undefined

/** Opens the section "DESCUBRIR" as a page, for modules that mustn't import it. */
export const openDiscoverPage = async () => pages?.discover()
/** Opens the settings as a page, scrolled to `inSight` if given, for modules that mustn't import them. */
export const openSettingsPage = async (inSight?: 'playerOptions') => pages?.settings(inSight)

/** Registers the functions that open the pages. Called by `app`, which assembles the sections. */
export function serveSectionPages(served: SectionPages) {
  pages = served
}

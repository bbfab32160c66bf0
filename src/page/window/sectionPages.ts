/** Sections that can also open as a page above another one, with a way back. */
export interface SectionPages {
  discover(): Promise<void>
  settings(inSight?: 'playerOptions'): Promise<void>
}

let pages: SectionPages | undefined

/** Open a section from modules that mustn't import it. */
export const openDiscoverPage = async () => pages?.discover()
export const openSettingsPage = async (inSight?: 'playerOptions') => pages?.settings(inSight)

/** `app`, which assembles the sections, provides the functions that open them. */
export function serveSectionPages(served: SectionPages) {
  pages = served
}

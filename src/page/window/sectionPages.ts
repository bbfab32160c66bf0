/** Sections that also open as a page above another one, with a way back to it. */
export interface SectionPages {
  discover(): Promise<void>
  settings(inSight?: 'playerOptions'): Promise<void>
}

let pages: SectionPages | undefined

/** Leads to a section from a room that doesn't know it. */
export const openDiscoverPage = async () => pages?.discover()
export const openSettingsPage = async (inSight?: 'playerOptions') => pages?.settings(inSight)

/** `app` puts the sections together, so it tells how their pages open. */
export function serveSectionPages(served: SectionPages) {
  pages = served
}

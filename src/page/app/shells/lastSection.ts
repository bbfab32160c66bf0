/** Preference: where phone and tablet begin at the next start, as a place in their bar. */
export const lastSectionKey = 'main_shell_last_tab_index'

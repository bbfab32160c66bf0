/** Preference: the section in which phones and tablets start next time, as its index in their bar. */
export const lastSectionKey = 'main_shell_last_tab_index'

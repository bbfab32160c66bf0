/** Preference key: index of the section that phones and tablets open at the next start. */
export const lastSectionKey = 'main_shell_last_tab_index'

import { type Preferences, textPreference } from '../../core/preferences'

/** What tablets in landscape show below the preview. With 'auto', favourite groups replace a missing guide. */
export type GuidePanelMode = 'auto' | 'epg' | 'groups'

export const guidePanelModeKey = 'live_tv_epg_panel_mode_v1'

export function guidePanelMode(preferences: Preferences): GuidePanelMode {
  const stored = textPreference(preferences, guidePanelModeKey)
  return stored === 'epg' || stored === 'groups' ? stored : 'auto'
}

import { openPage } from '../ui/routes'

/** Opens the settings above another page, with a button to go back to it. */
export async function openSettings(inSight?: 'playerOptions') {
  // Loaded later to avoid an import cycle: the settings lead to screens that open them.
  const { SettingsScreen } = await import('./SettingsScreen')
  await openPage<void>(close => (
    <SettingsScreen onBack={close} revealPlayerOptions={inSight === 'playerOptions'} />
  ))
}

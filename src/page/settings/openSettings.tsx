import { openPage } from '../ui/routes'

/** Opens the settings above another page, with a button to go back to it. */
export async function openSettings(inSight?: 'playerOptions') {
  // Loaded on demand, so that the code needed at start-up doesn't include the settings.
  const { SettingsScreen } = await import('./SettingsScreen')
  await openPage<void>(close => (
    <SettingsScreen onBack={close} revealPlayerOptions={inSight === 'playerOptions'} />
  ))
}

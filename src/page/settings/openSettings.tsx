import { openPage } from '../ui/routes'

/** The settings above another page, with a way back to it. */
export async function openSettings(inSight?: 'playerOptions') {
  // They lead to screens that lead here.
  const { SettingsScreen } = await import('./SettingsScreen')
  await openPage<void>(close => (
    <SettingsScreen onBack={close} revealPlayerOptions={inSight === 'playerOptions'} />
  ))
}

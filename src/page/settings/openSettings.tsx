import { openPage } from '../ui/routes'

/** The settings above another page, with a way back to it. */
export const openSettings = (): Promise<void> => open(false)

/** The same, with the switches of the player in sight. */
export const openPlayerOptions = (): Promise<void> => open(true)

async function open(revealPlayerOptions: boolean) {
  // They lead to screens that lead here.
  const { SettingsScreen } = await import('./SettingsScreen')
  await openPage<void>(close => <SettingsScreen onBack={close} revealPlayerOptions={revealPlayerOptions} />)
}

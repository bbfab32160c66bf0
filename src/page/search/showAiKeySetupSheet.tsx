import { openSheet } from '../ui/routes'
import type { AppObjects } from '../window/AppObjects'
import { AiKeySetupSheet } from './aiKey/AiKeySetupSheet'

/** Lets the user enter, pause or remove their Gemini key. Resolves when the sheet is closed. */
export async function showAiKeySetupSheet({ device }: Pick<AppObjects, 'device'>): Promise<void> {
  const [{ keys: keyPage }, canHandOver] = await Promise.all([
    device.platform.webPages(),
    device.account.handOvers.isServiceShared(),
  ])
  await openSheet(
    close => <AiKeySetupSheet keyPage={keyPage} canHandOver={canHandOver} close={() => close()} />,
    { radius: 22, label: 'Modo IA' },
  )
}

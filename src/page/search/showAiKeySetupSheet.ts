import { replaceSnackBar } from '../ui/routes'
import type { AppObjects } from '../window/AppObjects'

/** Where the user enters, pauses or removes the key for the model; resolves when that is closed again. */
export async function showAiKeySetupSheet(_app: Pick<AppObjects, 'device' | 'aiStatus'>): Promise<void> {
  replaceSnackBar('La clave de la IA todavía no se puede configurar aquí.', { icon: 'info' })
}

import { showConfirmDialog } from '../../ui/dialogs'
import { replaceSnackBar } from '../../ui/routes'
import type { AppObjects } from '../../window/AppObjects'

/** Removes the key after asking for confirmation, and closes the surrounding sheet. */
export async function removeAiKey({ device }: AppObjects, close: () => void) {
  const isMeant = await showConfirmDialog({
    title: 'Quitar clave IA',
    message: 'Se borrará de este dispositivo. Podrás volver a activarla cuando quieras.',
    cancel: 'Cancelar',
    confirm: 'Quitar',
    destructive: true,
  })
  if (!isMeant) return
  await device.search.removeUserGeminiKey()
  close()
  replaceSnackBar('Clave eliminada de este dispositivo')
}

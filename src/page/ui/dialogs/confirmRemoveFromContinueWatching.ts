import type { StreamItem } from '../../../core/catalog'
import { showConfirmDialog } from './'

/** Asks the user to confirm that an item should be removed from the recently watched ones. */
export async function confirmRemoveFromContinueWatching({
  name,
}: Pick<StreamItem, 'name'>): Promise<boolean> {
  const what = name.trim()
  const answer = await showConfirmDialog({
    title: 'Quitar de Continuar',
    message: what ? `«${what}» se quitará de Continuar y Recientes.` : 'Se quitará de Continuar y Recientes.',
    cancel: 'Cancelar',
    confirm: 'Quitar',
    destructive: true,
    compact: true,
  })
  return answer === true
}

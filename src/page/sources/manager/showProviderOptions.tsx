/*
 * Asks in a sheet whether to edit or delete a list, then passes the choice to the manager.
 */
import type { IptvProvider } from '../../../core/catalog'
import { TvSheetOptionRow } from '../../ui/dialogs'
import { openSheet } from '../../ui/routes'
import styles from './ListsPage.module.css'
import type { PlaylistManager } from './PlaylistManager'

export async function showProviderOptions(manager: PlaylistManager, entry: IptvProvider) {
  const chosen = await openSheet<'edit' | 'delete'>(
    close => (
      <div className={styles.options}>
        <h2 className={styles.optionsTitle}>{entry.name}</h2>
        <TvSheetOptionRow icon="edit" label="Editar" autofocus onSelect={() => close('edit')} />
        <TvSheetOptionRow icon="delete" label="Eliminar" destructive onSelect={() => close('delete')} />
      </div>
    ),
    { radius: 24, label: entry.name },
  )
  // The sheet has answered before the form or the confirmation opens. An answer other than these
  // two changes nothing, and the caller's promise waits for the chosen step.
  if (chosen === 'edit') await manager.openProviderForm(entry)
  if (chosen === 'delete') await manager.confirmDeleteProvider(entry)
}

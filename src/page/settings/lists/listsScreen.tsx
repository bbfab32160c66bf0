import { openProviderEditDialog } from '../../sources/manager/ProviderEditDialog'
import { showConfirmDialog } from '../../ui/dialogs'
import { openDialog, replaceSnackBar } from '../../ui/routes'
import { windowLayout } from '../../window/layout'
import { ListWorkDialog } from './ListWorkDialog'
import type { ListsScreen } from './SettingsLists'

export const listsScreen: ListsScreen = {
  tell: replaceSnackBar,
  confirmDelete: async name =>
    (await showConfirmDialog({
      title: 'Eliminar lista',
      message: `¿Seguro que quieres borrar "${name}" y todos sus canales?`,
      cancel: 'Cancelar',
      confirm: 'Borrar',
      destructive: true,
    })) === true,
  edit: openProviderEditDialog,
  cover(work, kind, provider) {
    // On TVs, the shell itself covers everything while a list loads.
    if (windowLayout.layout.tvLayout && kind !== 'deletion') return
    const dialog = (close: () => void) => (
      <ListWorkDialog work={work} kind={kind} provider={provider} close={close} />
    )
    void openDialog<void>(dialog, { dismissible: false, label: provider.name })
  },
}

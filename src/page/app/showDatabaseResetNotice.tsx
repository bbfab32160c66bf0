/*
 * Tells the user, in a dialog that opens over the app, that the database was replaced and that the
 * IPTV list has to be imported again.
 */
import { AppDialog } from '../ui/dialogs'
import { openDialog } from '../ui/routes'
import { bilingual } from '../window/language'

/** Shown when the database was beyond repair and has been replaced by an empty one. */
export function showDatabaseResetNotice() {
  // Used twice: as the dialog's heading and as the label of its route.
  const title = bilingual('Base de datos restablecida', 'Database reset')
  void openDialog(
    close => (
      <AppDialog
        plain
        title={title}
        message={bilingual(
          'La base de datos no pudo abrirse y se restableció automáticamente para evitar el error de inicio.\n\nVe a Ajustes → Proveedor y vuelve a importar tu lista IPTV.',
          'The database could not be opened and was reset automatically to prevent startup failure.\n\nGo to Settings → Provider and reimport your IPTV list.',
        )}
        actions={[
          {
            label: bilingual('Entendido', 'Got it'),
            primary: true,
            autofocus: true,
            // The route isn't dismissible, so this button has to close it.
            onSelect: () => close(),
          },
        ]}
      />
    ),
    { label: title, dismissible: false },
  )
}

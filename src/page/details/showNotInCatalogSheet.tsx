import { FormActionButton } from '../ui/forms/FormActionButton'
import { openSheet, replaceSnackBar } from '../ui/routes'
import type { AppObjects } from '../window/AppObjects'
import { writeClipboard } from '../window/platform/clipboard'
import styles from './showNotInCatalogSheet.module.css'

/** For a title that none of the user's lists has: at least its name can be taken along. */
export async function showNotInCatalogSheet({ device }: Pick<AppObjects, 'device'>, title: string) {
  const copies = await openSheet<boolean>(
    close => (
      <div className={styles.sheet}>
        <p className={styles.text}>No encontramos "{title}" en tu catálogo.</p>
        <FormActionButton
          variant="outlined"
          icon="copy"
          label="Copiar título"
          autofocus
          onSelect={() => close(true)}
        />
      </div>
    ),
    { radius: 18, background: '#121212', label: 'No está en tu catálogo' },
  )
  if (!copies) return
  await writeClipboard(device.platform, title)
  replaceSnackBar('Título copiado al portapapeles.', { icon: 'success', durationMs: 4000 })
}

import { FormActionButton } from '../ui/forms/FormActionButton'
import { openSheet, replaceSnackBar } from '../ui/routes'
import type { AppObjects } from '../window/AppObjects'
import { writeClipboard } from '../window/platform/clipboard'
import { openDiscoverPage } from '../window/sectionPages'
import styles from './showNotInCatalogSheet.module.css'

/** Says that a title isn't in the active list, and offers to open the AI search or to copy the name. */
export async function showNotInCatalogSheet({ device }: Pick<AppObjects, 'device'>, title: string) {
  const choice = await openSheet<'explore' | 'copy'>(
    close => (
      <div className={styles.sheet}>
        <p className={styles.text}>No encontramos "{title}" en tu catálogo.</p>
        <FormActionButton icon="assistant" label="Buscar en IA" autofocus onSelect={() => close('explore')} />
        <FormActionButton
          variant="outlined"
          icon="copy"
          label="Copiar título"
          onSelect={() => close('copy')}
        />
      </div>
    ),
    { radius: 18, background: '#121212', label: 'No está en tu catálogo' },
  )
  if (choice === 'explore') await openDiscoverPage()
  if (choice !== 'copy') return
  await writeClipboard(device.platform, title)
  replaceSnackBar('Título copiado al portapapeles.', { icon: 'success', durationMs: 4000 })
}

/*
 * Hands a web address to the user's browser through the platform, after a check and, if wanted, a
 * dialog. Snack bars report an invalid address, the start and a failure; the dialog can also be
 * opened by itself and then only returns the answer.
 */
import { AppDialog } from '../ui/dialogs'
import { FocusTarget } from '../ui/focus'
import { Icon } from '../ui/icons/Icon'
import { openDialog, showSnackBar } from '../ui/routes'
import type { AppObjects } from '../window/AppObjects'
import { writeClipboard } from '../window/platform/clipboard'
import styles from './openExternalLink.module.css'

type Device = Pick<AppObjects, 'device'>

/** Opens a web page in the user's own browser and tells them so; with `confirm` they are asked first. */
export async function openExternalLink(
  { device }: Device,
  url: string,
  label: string,
  { confirm = false } = {},
): Promise<void> {
  // `canParse` comes first because `new URL` throws on malformed input. A `mailto:` address parses
  // but fails the protocol test.
  if (!URL.canParse(url) || !/^https?:$/.test(new URL(url).protocol)) {
    showSnackBar('URL no válida')
    return
  }
  if (confirm && !(await confirmExternalLinkDialog({ device }, url, label))) return
  showSnackBar(`Abriendo ${label} en el navegador…`, { durationMs: 2000 })
  // A rejection and a false result both end in the same failure message.
  const isOpen = await device.platform.openExternal(url).catch(() => false)
  if (!isOpen) showSnackBar('No se pudo abrir el enlace')
}

/** True when the user wants to leave for the address. */
export function confirmExternalLinkDialog({ device }: Device, url: string, label: string) {
  // Leaves the dialog open, so the user can still choose after copying.
  const copy = async () => {
    await writeClipboard(device.platform, url)
    showSnackBar('URL copiada')
  }
  const title = 'Abrir enlace externo'
  // Rendering parses `url`, so callers must pass an address that `URL` accepts. Only the host is
  // shown, while copying takes the whole address.
  return openDialog<boolean>(
    close => (
      <AppDialog
        icon="openExternal"
        title={title}
        content={
          <>
            <p>Esto abrirá tu navegador y saldrás de la app.</p>
            <FocusTarget label="external_link_copy" className={styles.address} onSelect={copy}>
              <span>{new URL(url).host || url}</span>
              <Icon name="copy" size={16} />
            </FocusTarget>
          </>
        }
        actions={[
          { label: 'Cancelar', onSelect: () => close(false) },
          { label: `Abrir ${label}`, primary: true, autofocus: true, onSelect: () => close(true) },
        ]}
      />
    ),
    { label: title },
  )
}

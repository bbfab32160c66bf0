/*
 * Composes a support message with the device's id and hands it to the platform as a `mailto:`
 * link. If that fails, a dialog shows the address, and selecting it copies it to the clipboard.
 */
import { AppDialog } from '../../ui/dialogs'
import { FocusTarget } from '../../ui/focus'
import { Icon } from '../../ui/icons/Icon'
import { openDialog, replaceSnackBar } from '../../ui/routes'
import type { AppObjects } from '../../window/AppObjects'
import { writeClipboard } from '../../window/platform/clipboard'
import styles from './legal.module.css'

type App = Pick<AppObjects, 'device'>

const subject = 'Telvane Quor · Soporte técnico y legal'

/** Opens a new message in the user's mail program, or shows the address to copy if there is none. */
export async function openSupportEmail({ device }: App, address: string, deviceId: string) {
  // Joined with CRLF, the line break that `mailto:` bodies use, encoded as %0D%0A.
  const body = [
    'Hola,',
    '',
    'Describe tu consulta técnica o legal a continuación:',
    '',
    '',
    '---',
    `ID del dispositivo: ${deviceId}`,
    'App: Telvane Quor',
    '',
  ].join('\r\n')
  // Subject and body must be encoded, because a raw `&` or `#` would cut the field short. A space
  // becomes %20.
  const letter = `mailto:${address}?subject=${encodeURIComponent(subject)}&body=${encodeURIComponent(body)}`
  // A rejection is treated like `false`, so both lead to the dialog.
  const isOpen = await device.platform.openExternal(letter).catch(() => false)
  if (!isOpen) await showSupportFallbackDialog({ device }, address)
}

async function showSupportFallbackDialog({ device }: App, address: string) {
  const title = 'Contacto de soporte'
  // True only if the address was selected. The close button passes nothing, so the clipboard stays
  // as it was.
  const copies = await openDialog<boolean>(
    close => (
      <AppDialog
        plain
        title={title}
        content={
          <>
            No se detectó cliente de correo en el dispositivo. Puedes contactarnos directamente en:
            <FocusTarget
              className={styles.address}
              label="support_address"
              onSelect={() => close(true)}
              autofocus
            >
              <span>{address}</span>
              <Icon name="copy" size={18} />
            </FocusTarget>
          </>
        }
        actions={[{ label: 'Cerrar', onSelect: () => close(), primary: true }]}
      />
    ),
    { label: title },
  )
  if (!copies) return
  await writeClipboard(device.platform, address)
  replaceSnackBar('Email copiado al portapapeles', { icon: 'success' })
}

import type { PlatformApi } from '../../../device/api'
import { writeClipboard } from '../../window/platform/clipboard'
import { openDialog, showSnackBar } from '../routes'
import { ExternalLinkDialog } from './ExternalLinkDialog'

interface App {
  device: { platform: Pick<PlatformApi, 'openExternal' | 'readClipboard' | 'writeClipboard'> }
}

/** Opens a web page in the user's own browser and shows a message. With `confirm`, asks first. */
export async function openExternalLink(
  { device }: App,
  url: string,
  label: string,
  { confirm = false } = {},
): Promise<void> {
  if (!URL.canParse(url) || !/^https?:$/.test(new URL(url).protocol)) {
    showSnackBar('URL no válida')
    return
  }
  const copy = async () => {
    await writeClipboard(device.platform, url)
    showSnackBar('URL copiada')
  }
  const opens =
    !confirm ||
    (await openDialog<boolean>(close => (
      <ExternalLinkDialog url={url} label={label} onCopy={copy} close={close} />
    )))
  if (!opens) return
  showSnackBar(`Abriendo ${label} en el navegador…`, { durationMs: 2000 })
  const isOpen = await device.platform.openExternal(url).catch(() => false)
  if (!isOpen) showSnackBar('No se pudo abrir el enlace')
}

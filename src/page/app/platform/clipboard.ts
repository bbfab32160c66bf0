import type { PlatformApi } from '../../../device/api'

type DeviceClipboard = Pick<PlatformApi, 'readClipboard' | 'writeClipboard'>

/** What was copied here last, for desktops whose clipboard neither the device nor the browser may touch. */
let copied = ''

/** The device asks the desktop without a question to the viewer; the browser, which may have to ask, comes second. */
export async function readClipboard(device: DeviceClipboard): Promise<string> {
  return (await device.readClipboard()) ?? (await navigator.clipboard.readText().catch(() => copied))
}

export async function writeClipboard(device: DeviceClipboard, text: string): Promise<void> {
  copied = text
  if (!(await device.writeClipboard(text))) await navigator.clipboard.writeText(text).catch(() => {})
}

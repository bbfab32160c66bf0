import type { PlatformApi } from '../../../device/api'

type DeviceClipboard = Pick<PlatformApi, 'readClipboard' | 'writeClipboard'>

/** The last text copied here, for desktops whose clipboard neither the device nor the browser can access. */
let copied = ''

/** Reads the clipboard through the device if possible: unlike the browser, it doesn't ask the viewer for permission. */
export async function readClipboard(device: DeviceClipboard): Promise<string> {
  return (await device.readClipboard()) ?? (await navigator.clipboard.readText().catch(() => copied))
}

/**
 * Reads the clipboard without the viewer requesting it. Returns '' if the browser refuses, or would ask for permission
 * each time.
 */
export async function peekAtClipboard(device: DeviceClipboard): Promise<string> {
  const text = await device.readClipboard()
  if (text !== undefined) return text
  return (await mayPeek()) ? navigator.clipboard.readText().catch(() => '') : ''
}

let hasAsked = false

/**
 * True if the browser already allows reading, or hasn't asked the viewer yet: it then asks once and remembers the
 * answer. False in browsers that don't know this permission, because they would ask each time.
 */
async function mayPeek(): Promise<boolean> {
  const permission = { name: 'clipboard-read' as PermissionName }
  const state = await navigator.permissions.query(permission).then(
    ({ state }) => state,
    () => 'denied',
  )
  if (state !== 'prompt') return state === 'granted'
  const isFirst = !hasAsked
  hasAsked = true
  return isFirst
}

export async function writeClipboard(device: DeviceClipboard, text: string): Promise<void> {
  copied = text
  if (!(await device.writeClipboard(text))) await navigator.clipboard.writeText(text).catch(() => {})
}

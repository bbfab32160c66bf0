import type { PlatformApi } from '../../../device/api'

type DeviceClipboard = Pick<PlatformApi, 'readClipboard' | 'writeClipboard'>

/** The last text copied here, for desktops whose clipboard neither the device nor the browser can access. */
let copied = ''

/** Asks the device first: unlike the browser, it reads the desktop's clipboard without a question to the viewer. */
export async function readClipboard(device: DeviceClipboard): Promise<string> {
  return (await device.readClipboard()) ?? (await navigator.clipboard.readText().catch(() => copied))
}

/** For reading the clipboard unasked. Returns '' if the browser would ask the viewer for permission each time. */
export async function peekAtClipboard(device: DeviceClipboard): Promise<string> {
  const text = await device.readClipboard()
  if (text !== undefined) return text
  return (await mayPeek()) ? navigator.clipboard.readText().catch(() => '') : ''
}

let hasAsked = false

/** A browser that remembers the viewer's answer may ask once. Others don't know this permission at all. */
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

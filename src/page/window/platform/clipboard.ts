import type { PlatformApi } from '../../../device/api'

type DeviceClipboard = Pick<PlatformApi, 'readClipboard' | 'writeClipboard'>

/** What was copied here last, for desktops whose clipboard neither the device nor the browser may touch. */
let copied = ''

/** The device asks the desktop without a question to the viewer; the browser, which may have to ask, comes second. */
export async function readClipboard(device: DeviceClipboard): Promise<string> {
  return (await device.readClipboard()) ?? (await navigator.clipboard.readText().catch(() => copied))
}

/** For a look that nobody has asked for. Where the browser would ask the viewer each time, there is nothing to see. */
export async function peekAtClipboard(device: DeviceClipboard): Promise<string> {
  const text = await device.readClipboard()
  if (text !== undefined) return text
  return (await mayPeek()) ? navigator.clipboard.readText().catch(() => '') : ''
}

let hasAsked = false

/** A browser that keeps the viewer's answer may ask for it once; others don't know this permission at all. */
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

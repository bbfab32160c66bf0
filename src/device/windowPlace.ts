import { readFile, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import type { DeviceKind } from './options'
import { replaceFile } from './platform/files'

const sizes: Record<DeviceKind, { width: number; height: number }> = {
  phone: { width: 393, height: 852 },
  tablet: { width: 1080, height: 700 },
  // Televisions report this size, and draw it with as many pixels as they have.
  tv: { width: 960, height: 540 },
}
export const heightOfTv = sizes.tv.height

/** Browser arguments that open the window as the viewer left it; the first time, in the device's size. */
export async function placeArguments(profile: string, kind: DeviceKind): Promise<string[]> {
  const kindFile = join(profile, 'device-kind')
  const lastKind = await readFile(kindFile, 'utf8').catch(() => undefined)
  // A tablet's window would have the wrong shape for a phone.
  if (kind !== 'tv' && kind === lastKind && (await hasPlace(profile))) return []
  if (kind !== lastKind) await writeFile(kindFile, kind)
  return [`--window-size=${sizes[kind].width},${sizes[kind].height}`]
}

/** The browser stores a window's place under the parts of its address, but looks for it under the whole address. */
async function hasPlace(profile: string): Promise<boolean> {
  const file = join(profile, 'Default/Preferences')
  try {
    const settings = JSON.parse(await readFile(file, 'utf8'))
    const places = settings.browser.app_window_placement
    const noted = places['127']?.['0']?.['0']?.['1_/']
    if (noted) {
      delete places['127']
      places['127.0.0.1_/'] = noted
      await replaceFile(file, JSON.stringify(settings))
    }
    return '127.0.0.1_/' in places
  } catch {
    // A new profile, or one from another browser.
    return false
  }
}

import { readFile, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import type { DeviceKind } from './options'
import { replaceFile } from './platform/files'

const sizes: Record<DeviceKind, { width: number; height: number }> = {
  phone: { width: 393, height: 852 },
  tablet: { width: 1080, height: 700 },
  // TVs report this size to the page whatever their resolution, and scale the page up to fill the screen.
  tv: { width: 960, height: 540 },
}
export const heightOfTv = sizes.tv.height

/** Browser arguments for the window's size; none if the browser reopens the window where the user left it. */
export async function placeArguments(profile: string, kind: DeviceKind): Promise<string[]> {
  const kindFile = join(profile, 'device-kind')
  const lastKind = await readFile(kindFile, 'utf8').catch(() => undefined)
  // The last place is only reused for the same kind of device: a tablet's window has the wrong shape for a phone.
  if (kind !== 'tv' && kind === lastKind && (await hasPlace(profile))) return []
  if (kind !== lastKind) await writeFile(kindFile, kind)
  return [`--window-size=${sizes[kind].width},${sizes[kind].height}`]
}

/**
 * Returns whether the browser will restore the window's size and position. The browser stores them under the parts of
 * the address ("127", "0", "0", "1_/"), but looks for them under the whole address, so this function first moves them
 * to that key.
 */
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
    // The profile is new, or comes from another browser.
    return false
  }
}

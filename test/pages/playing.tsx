/*
 * Builds the app's objects on a device connection and lets a test start playback with them.
 * `startObjects` runs once after the first render, and the page stays empty until it has finished.
 * Then `start` and `objects` are on the window, and `played` holds the result of the latest start.
 */
import { useEffect, useState } from 'react'
import { DeviceConnection } from '../../src/page/app/connection'
import { CatalogState } from '../../src/page/data/CatalogState'
import { type Playable, type StartOptions, startPlayback } from '../../src/page/player/startPlayback'
import { XmlEpgService } from '../../src/page/sources/XmlEpgService'
import { RouteHost } from '../../src/page/ui/routes'
import { type AppObjects, AppObjectsContext } from '../../src/page/window/AppObjects'
import { DevicePreferences } from '../../src/page/window/platform/DevicePreferences'

/** An almost empty screen, from which the test opens the player. */
export const Playing = () => {
  const [objects, setObjects] = useState<AppObjects>()
  useEffect(() => void startObjects().then(setObjects), [])
  if (!objects) return null
  const start = (what: Playable, options?: StartOptions) => {
    // Stored instead of returned, so the call to `start` ends at once and the test can look at the
    // result later.
    Object.assign(window, { played: startPlayback(objects, what, options) })
  }
  // Set while rendering, before the `opener` element is in the document, so a test that has waited
  // for that element can call `start`.
  Object.assign(window, { start, objects })
  return (
    <AppObjectsContext value={objects}>
      <RouteHost>
        <div data-focus="opener" tabIndex={0}>
          Abrir
        </div>
      </RouteHost>
    </AppObjectsContext>
  )
}

async function startObjects(): Promise<AppObjects> {
  const { device } = new DeviceConnection()
  const preferences = new DevicePreferences(device.platform.preferences)
  // These two can run side by side, but the catalog below needs both. If either fails, no objects
  // arrive and the page stays empty.
  await Promise.all([preferences.load(), device.database.init()])
  const guide = new XmlEpgService(device.guide)
  const { parentalPin } = device.platform
  const catalog = new CatalogState({
    data: device.data,
    preferences,
    parentalPin,
    guide,
    locale: { preferred: 'es' },
    isTvDevice: false,
  })
  // Awaited so that the lists have been handled before a test can start playback.
  await catalog.listsChanged()
  return { device, preferences, catalog, guide } as unknown as AppObjects
}

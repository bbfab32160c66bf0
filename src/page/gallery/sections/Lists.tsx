/*
 * Shows the button for the active list twice, without and with a running import, and the import
 * overlay at a fixed point of progress. The buttons take their state from sample app objects in a
 * context, while the overlay gets plain props.
 */
import { useState } from 'react'
import { newProvider } from '../../../core/catalog'
import { ActiveListButton } from '../../sources/ActiveListButton'
import { ImportProgressOverlay } from '../../sources/imports/ImportProgressOverlay'
import { ImportStatus } from '../../sources/imports/ImportStatus'
import { type AppObjects, AppObjectsContext } from '../../window/AppObjects'
import styles from '../gallery.module.css'

/**
 * The spread comes first, so the id and channel count given here win over those of `newProvider`.
 */
const providers = [
  { ...newProvider({ isM3u: false, name: 'Casa de Vera', isActive: true }), id: 1, channelCount: 5623 },
  { ...newProvider({ isM3u: true, name: 'Lista del pueblo' }), id: 2 },
]

/**
 * Uses a real `ImportStatus`, set through its own `update`, beside a catalog that holds only the
 * providers.
 */
const withImport = (isImporting: boolean) => {
  const imports = new ImportStatus()
  imports.update({ isImporting })
  return { catalog: { providers }, imports } as unknown as AppObjects
}

/**
 * The overlay's values are independent samples: 42.6 % overall, with one kind finished, one at 40
 * % and one not begun.
 */
export const Lists = () => {
  // Created in an initializer, so that later renders keep the same status object.
  const [idle] = useState(() => withImport(false))
  const [importing] = useState(() => withImport(true))
  return (
    <div className={styles.column}>
      <div className={styles.row}>
        {[idle, importing].map((objects, index) => (
          <AppObjectsContext key={index} value={objects}>
            <ActiveListButton />
          </AppObjectsContext>
        ))}
      </div>
      <div className={styles.import}>
        <ImportProgressOverlay
          progress={0.426}
          message="Guardando películas…"
          count={12480}
          kinds={{ live: 1, series: 0.4, movies: 0 }}
        />
      </div>
    </div>
  )
}

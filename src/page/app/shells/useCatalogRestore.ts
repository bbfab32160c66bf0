import { useEffect } from 'react'
import { log } from '../../../core/log'
import { DailyRenewal } from '../../sources/imports/DailyRenewal'
import { isProviderFresh } from '../../sources/imports/restoreCatalog'
import { replaceSnackBar } from '../../ui/routes'
import { type AppObjects, useAppObjects } from '../../window/AppObjects'
import { bilingual } from '../../window/language'
import { windowLayout } from '../../window/layout'
import { followAppLifecycle } from '../../window/platform/appLifecycle'

type Restored = Pick<AppObjects, 'catalog' | 'imports' | 'device'>

/**
 * Shows the stored items, or imports the list if there are none: at start-up, and whenever the user returns to an empty
 * catalog. Also refreshes a list that is a day old.
 */
export function useCatalogRestore() {
  const objects = useAppObjects()
  useEffect(() => {
    const ended = new AbortController()
    void autoRestoreCatalogIfNeeded(objects, { isStart: true, signal: ended.signal })
    const stop = followAppLifecycle(state => {
      log.debug(`[MainShell] AppLifecycleState: AppLifecycleState.${state}`)
      if (state === 'resumed') void autoRestoreCatalogIfNeeded(objects, { signal: ended.signal })
    })
    const renewal = new DailyRenewal(objects)
    return () => {
      ended.abort()
      stop()
      renewal[Symbol.dispose]()
    }
  }, [objects])
}

interface Options {
  /** True at start-up, when an old or unfinished catalog is updated as well. */
  isStart?: boolean
  signal?: AbortSignal
}

export async function autoRestoreCatalogIfNeeded(
  { catalog, imports, device: { data } }: Restored,
  { isStart = false, signal }: Options = {},
) {
  try {
    await catalog.initialSyncDone
    if (signal?.aborted || imports.isImporting || (catalog.overview.hasItems && !isStart)) return
    const provider = await data.healActiveProvider()
    if (!provider) return
    const { live, movie, series } = await data.countStreamsByType(provider.id)
    if (signal?.aborted) return
    const isStored = live + movie + series > 0
    if (isStored && (!isStart || isProviderFresh(provider, Date.now()))) {
      if (!catalog.overview.hasItems) await catalog.itemsChanged()
    } else if (!(await imports.restoreCatalogFromDatabase(provider))) tellOnTv(imports.error)
  } catch (error) {
    log.warn('⚠️ _autoRestoreCatalogIfNeeded:', error)
  }
}

/** On TVs, says that the list couldn't be loaded. Phones and tablets show a card with the next step instead. */
function tellOnTv(error: string | undefined) {
  if (!error || !windowLayout.layout.tvLayout) return
  const text = bilingual(
    'Tu lista no se ha podido cargar. Puedes recargarla desde Ajustes.',
    'Your list could not be loaded. You can reload it in Settings.',
  )
  replaceSnackBar(text, { error: true })
}

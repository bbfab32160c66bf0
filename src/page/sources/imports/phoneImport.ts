import type { IptvProvider } from '../../../core/catalogue'
import { formatCompactCount } from '../../../core/compactCount'
import { logImport } from '../../../core/importLog'
import type { AccountImport, ImportedKind } from '../../../device/api'
import { ImportFailure, incompleteCatalogue, incompleteCredentials } from './ImportFailure'
import type { ImportNotifier } from './ImportNotifier'

/** What differs between the kinds of an account: texts, fractions, and which bar moves. */
interface KindSteps {
  kind: ImportedKind
  bar: 'liveProgress' | 'seriesProgress' | 'moviesProgress'
  downloading: [message: string, progress: number]
  storing: [message: string, progress: number]
}

const live: KindSteps = {
  kind: 'live',
  bar: 'liveProgress',
  downloading: ['Descargando canales Live…', 0.08],
  storing: ['Procesando canales Live…', 0.18],
}
const series: KindSteps = {
  kind: 'series',
  bar: 'seriesProgress',
  downloading: ['Live TV listo — cargando series…', 0.33],
  storing: ['Procesando series…', 0.52],
}
const movies: KindSteps = {
  kind: 'movie',
  bar: 'moviesProgress',
  downloading: ['Series listas — cargando películas…', 0.66],
  storing: ['Procesando películas…', 0.83],
}

/** An account on phones and tablets: kind by kind, each stored before the next is fetched. */
export async function importXtreamProvider(notifier: ImportNotifier, provider: IptvProvider) {
  const { catalog, sources } = notifier.services
  using account = await sources.openAccount(provider.id)
  if (!account) throw new ImportFailure(incompleteCredentials, { recorded: false })

  notifier.setImportProgress('Verificando credenciales…', 0.02)
  await account.authenticate()
  notifier.setImportProgress('Descargando categorías…', 0.05)
  await account.fetchCategories()
  catalog.setVodLoadingFlags(true, true)

  const channels = await importKind(notifier, account, live)
  if (channels === 0) throw new ImportFailure('No se han encontrado canales. Revisa las credenciales.')
  notifier.setImportProgress('Activando lista…', 0.25)
  // Not "ok" yet: a run that ends here, with its window perhaps, is made good at the next start.
  await notifier.recordSync(provider, 'importing', `Cargando… (${channels} canales live)`, channels)
  await notifier.activate(provider)
  notifier.update({ totalCount: channels })

  const seriesStored = await importLibraryKind(notifier, account, series)
  const moviesStored = await importLibraryKind(notifier, account, movies)

  notifier.setImportProgress('Aplicando lista completa…', 0.95)
  const total = await account.finish()
  if (seriesStored && moviesStored) {
    await notifier.recordSync(provider, 'ok', `Importación completada (${total} canales).`, total)
  } else {
    await notifier.recordSync(provider, 'partial', incompleteCatalogue(total), total)
  }
  await notifier.showImportedList(provider)
  notifier.update({ totalCount: total })
  notifier.setImportProgress(`${formatCompactCount(total)} canales listos`, 1)
}

async function importKind(notifier: ImportNotifier, account: AccountImport, steps: KindSteps) {
  notifier.setImportProgress(...steps.downloading)
  notifier.update({ [steps.bar]: 0.5 })
  const count = await account.download(steps.kind, received =>
    notifier.updateThrottled({ [steps.bar]: 0.5 + (0.4 * received) / (received + 1) }),
  )
  notifier.update({ [steps.bar]: 1 })
  notifier.setImportProgress(...steps.storing)
  await account.store(steps.kind)
  return count
}

/** Films and series are worth having, but not worth failing for. False when something that came could not be kept. */
async function importLibraryKind(notifier: ImportNotifier, account: AccountImport, steps: KindSteps) {
  try {
    const count = await importKind(notifier, account, steps)
    notifier.update({ totalCount: notifier.totalCount + count })
    return true
  } catch (error) {
    logImport(`${steps.kind} falló (no fatal)`, error)
    notifier.update({ [steps.bar]: 1 })
    return false
  }
}

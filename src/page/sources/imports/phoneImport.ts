import type { ImportedKind, IptvProvider } from '../../../core/catalog'
import { formatCompactCount } from '../../../core/compactCount'
import { logImport } from '../../../core/importLog'
import type { AccountImport } from '../../../device/api'
import { ImportFailure, incompleteCatalog, incompleteCredentials } from './ImportFailure'
import type { ImportSteps } from './ImportSteps'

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
export async function importXtreamProvider(steps: ImportSteps, provider: IptvProvider) {
  const { catalog, sources } = steps
  using account = await sources.openAccount(provider.id)
  if (!account) throw new ImportFailure(incompleteCredentials, { recorded: false })

  steps.setImportProgress('Verificando credenciales…', 0.02)
  await account.authenticate()
  steps.setImportProgress('Descargando categorías…', 0.05)
  await account.fetchCategories()
  catalog.setVodLoadingFlags(true, true)

  const channels = await importKind(steps, account, live)
  if (!channels) throw new ImportFailure('No se han encontrado canales. Revisa las credenciales.')
  steps.setImportProgress('Activando lista…', 0.25)
  // Not "ok" yet: a run that ends here, with its window perhaps, is made good at the next start.
  await steps.recordSync(provider, 'importing', `Cargando… (${channels} canales live)`, channels)
  await steps.activate(provider)
  steps.update({ totalCount: channels })

  const failed: ImportedKind[] = []
  for (const kind of [series, movies]) {
    if (!(await importLibraryKind(steps, account, kind))) failed.push(kind.kind)
  }

  steps.setImportProgress('Aplicando lista completa…', 0.95)
  const total = await account.finish()
  if (failed.length) await steps.recordSync(provider, 'partial', incompleteCatalog(total), total, failed)
  else await steps.recordSync(provider, 'ok', `Importación completada (${total} canales).`, total)
  await steps.showImportedList(provider)
  steps.update({ totalCount: total })
  steps.setImportProgress(`${formatCompactCount(total)} canales listos`, 1)
}

async function importKind(steps: ImportSteps, account: AccountImport, kind: KindSteps) {
  steps.setImportProgress(...kind.downloading)
  steps.update({ [kind.bar]: 0.5 })
  const count = await account.download(kind.kind, received =>
    steps.updateThrottled({ [kind.bar]: 0.5 + (0.4 * received) / (received + 1) }),
  )
  steps.update({ [kind.bar]: 1 })
  steps.setImportProgress(...kind.storing)
  await account.store(kind.kind)
  return count
}

/** Films and series are worth having, but not worth failing for. False when they could not be had, or not be kept. */
async function importLibraryKind(steps: ImportSteps, account: AccountImport, kind: KindSteps) {
  try {
    const count = await importKind(steps, account, kind)
    steps.update({ totalCount: steps.totalCount + (count ?? 0) })
    return count !== null
  } catch (error) {
    logImport(`${kind.kind} falló (no fatal)`, error)
    steps.update({ [kind.bar]: 1 })
    return false
  }
}

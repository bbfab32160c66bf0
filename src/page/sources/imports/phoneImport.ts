import type { ImportedKind, IptvProvider } from '../../../core/catalog'
import { formatCompactCount } from '../../../core/compactCount'
import { logImport } from '../../../core/importLog'
import { ImportError, importProblemOf } from '../../../core/sources/importProblems'
import type { AccountImport, KindProblems } from '../../../device/api'
import type { ImportSteps } from './ImportSteps'

/** What differs between importing channels, series and films: the messages, the overall progress, and the bar. */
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

/** Imports an account on phones and tablets: kind by kind, each stored before the next is downloaded. */
export async function importXtreamProvider(steps: ImportSteps, provider: IptvProvider) {
  const { catalog, sources } = steps
  using account = await sources.openAccount(provider.id)
  if (!account) throw new ImportError('noAccount')

  steps.setImportProgress('Verificando credenciales…', 0.02)
  const trouble = await account.authenticate()
  steps.setImportProgress('Descargando categorías…', 0.05)
  await account.fetchCategories()
  catalog.setVodLoadingFlags(provider.id, true, true)

  const problems: KindProblems = {}
  for (const kind of [live, series, movies]) {
    const count = await importKind(steps, account, kind).catch(error => {
      // Missing films or series don't fail the import.
      if (kind === live) throw error
      logImport(`${kind.kind} falló (no fatal)`, error)
      steps.update({ [kind.bar]: 1 })
      problems[kind.kind] = importProblemOf(error)
      return 0
    })
    if (count && !steps.totalCount) await showFirstItems(steps, provider, count)
    steps.update({ totalCount: steps.totalCount + count })
  }
  if (!steps.totalCount) throw new ImportError(trouble ?? Object.values(problems)[0] ?? 'emptyAccount')

  steps.setImportProgress('Aplicando lista completa…', 0.95)
  const total = await account.finish()
  await steps.recordResult(provider, { total, problems, done: `Importación completada (${total} canales).` })
  if (trouble) steps.warnOf(trouble)
  await steps.showImportedList(provider)
  steps.update({ totalCount: total })
  steps.setImportProgress(`${formatCompactCount(total)} canales listos`, 1)
}

async function showFirstItems(steps: ImportSteps, provider: IptvProvider, count: number) {
  steps.setImportProgress('Activando lista…', Math.max(steps.progress, 0.25))
  // Not "ok" yet: if the import is interrupted here, perhaps by closing the window, the next start completes it.
  await steps.recordSync(provider, 'importing', `Cargando… (${count} canales live)`, count)
  await steps.activate(provider)
}

async function importKind(steps: ImportSteps, account: AccountImport, kind: KindSteps): Promise<number> {
  steps.setImportProgress(...kind.downloading)
  steps.update({ [kind.bar]: 0.5 })
  const [, begin] = kind.downloading
  const [, end] = kind.storing
  const count = await account.download(kind.kind, fraction =>
    steps.updateThrottled({
      [kind.bar]: 0.5 + 0.4 * fraction,
      progress: begin + (end - begin) * fraction,
    }),
  )
  steps.update({ [kind.bar]: 1 })
  steps.setImportProgress(...kind.storing)
  await account.store(kind.kind)
  return count
}

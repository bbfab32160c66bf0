import type { IptvProvider } from '../../../core/catalog'
import { formatCompactCount } from '../../../core/compactCount'
import { logImport } from '../../../core/importLog'
import { type AccountTrouble, ImportError, isOfRoom } from '../../../core/sources/importProblems'
import type {
  AccountImport,
  ImportProgressEvent,
  KindProblems,
  TvStreamingImportResult,
} from '../../../device/api'
import type { ImportSteps } from './ImportSteps'

/**
 * Pause before films and series are requested separately: servers that have just sent one large list often answer the
 * next request with nothing.
 */
const pauseBeforeRetryMs = 10_000

/** Imports an account on a TV device: everything is stored as it arrives. */
export async function importXtreamProviderTv(steps: ImportSteps, provider: IptvProvider) {
  const { account: opened, trouble } = await openChecked(steps, provider, 0.04)
  using account = opened
  await beginTvImport(steps, provider, 'Importando lista…')

  let result = await account.streamAllKinds(
    event => steps.applyProgressEvent(event),
    async channels => {
      await steps.recordSync(provider, 'importing', `Cargando… (${channels} canales live)`, channels)
      await steps.activate(provider)
    },
  )
  const { series, vod, problems } = result
  const hasRoom = !Object.values(problems).some(isOfRoom)
  if ((series === 0 || vod === 0) && hasRoom) {
    logImport(`TV fase B inline: series=${series} vod=${vod} provider=${provider.id}`)
    result = withRetry(result, await streamLibrary(steps, account, result))
  }
  if (result.live === 0 && result.total > 0) await steps.activate(provider)
  await finishTvImport(steps, provider, result, trouble)
}

/** Films and series from the second try, or from the first if the second returned none. */
export function withRetry(first: TvStreamingImportResult, second: TvStreamingImportResult) {
  const series = second.series > 0 || first.series === 0 ? second : first
  const vod = second.vod > 0 || first.vod === 0 ? second : first
  const problems: KindProblems = {}
  if (first.problems.live) problems.live = first.problems.live
  if (series.problems.series) problems.series = series.problems.series
  if (vod.problems.movie) problems.movie = vod.problems.movie
  return { live: first.live, series: series.series, vod: vod.vod, problems, total: second.total }
}

/** Imports the rest of a list whose channels are already stored. */
export async function importXtreamVodOnlyTv(steps: ImportSteps, provider: IptvProvider, liveCount: number) {
  steps.update({ showKindProgress: true, liveProgress: 1, seriesProgress: 0, moviesProgress: 0 })
  const { account: opened, trouble } = await openChecked(steps, provider, 0.05)
  using account = opened
  await steps.activate(provider)
  await beginTvImport(steps, provider, 'Completando catálogo VOD/series…')
  const result = await streamLibrary(steps, account, { series: 0, vod: 0 })
  await finishTvImport(steps, provider, { ...result, live: liveCount }, trouble)
}

async function openChecked(steps: ImportSteps, provider: IptvProvider, categoriesProgress: number) {
  const account = await steps.sources.openAccount(provider.id)
  if (!account) throw new ImportError('noAccount')
  try {
    steps.setImportProgress('Verificando credenciales…', 0.02)
    const trouble = await account.authenticate()
    steps.setImportProgress('Descargando categorías…', categoriesProgress)
    await account.fetchCategories()
    return { account, trouble }
  } catch (error) {
    account[Symbol.dispose]()
    throw error
  }
}

async function beginTvImport(steps: ImportSteps, provider: IptvProvider, message: string) {
  const { catalog } = steps
  if (provider.lastSyncStatus !== 'new') await steps.recordSync(provider, 'importing', message)
  await catalog.listsChanged()
  catalog.setVodLoadingFlags(provider.id, true, true)
}

async function streamLibrary(
  steps: ImportSteps,
  account: AccountImport,
  known: { series: number; vod: number },
) {
  steps.applyProgressEvent({
    overall: 0.33,
    message: 'Preparando catálogo VOD/series…',
    live: 1,
    series: known.series ? 1 : 0,
    movies: known.vod ? 1 : 0,
  })
  await steps.wait(pauseBeforeRetryMs)
  return account.streamVodAndSeries(event => steps.applyProgressEvent(event), { liveDone: true })
}

async function finishTvImport(
  steps: ImportSteps,
  provider: IptvProvider,
  result: TvStreamingImportResult,
  trouble: AccountTrouble | null,
) {
  const { live, series, vod, problems, total } = result
  if (!live && !series && !vod) {
    throw new ImportError(trouble ?? Object.values(problems)[0] ?? 'emptyAccount')
  }
  await steps.recordResult(provider, { total, problems, done: `Importación completada (${total} canales).` })
  if (trouble) steps.warnOf(trouble)

  const fractions: Omit<ImportProgressEvent, 'overall' | 'message'> = {
    live: 1,
    series: series > 0 ? 1 : steps.seriesProgress,
    movies: vod > 0 ? 1 : steps.moviesProgress,
  }
  steps.applyProgressEvent({ overall: 0.96, message: 'Aplicando lista…', ...fractions })
  await steps.showImportedList(provider)
  steps.update({ totalCount: total })
  steps.applyProgressEvent({
    overall: 1,
    message: `${formatCompactCount(total)} canales listos`,
    ...fractions,
  })
  logImport(
    `TV import OK live=${live} vod=${vod} series=${series} total=${total} missing=${Object.keys(problems)}`,
  )
}

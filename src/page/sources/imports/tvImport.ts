import type { ImportedKind, IptvProvider } from '../../../core/catalog'
import { formatCompactCount } from '../../../core/compactCount'
import { logImport } from '../../../core/importLog'
import type { AccountImport, ImportProgressEvent, TvStreamingImportResult } from '../../../device/api'
import { ImportFailure, incompleteCatalog, incompleteCredentials } from './ImportFailure'
import type { ImportSteps } from './ImportSteps'

const noChannels = 'No se encontraron canales live. Revisa las credenciales.'

/** Servers that have just sent one large list often answer the next request with nothing. */
const pauseBeforeRetryMs = 10_000

/** An account on a TV device: everything is written while it arrives. */
export async function importXtreamProviderTv(steps: ImportSteps, provider: IptvProvider) {
  using account = await openChecked(steps, provider, 0.04)
  await beginTvImport(steps, provider, 'Importando lista…')

  let result = await account.streamAllKinds(
    event => steps.applyProgressEvent(event),
    async channels => {
      await steps.recordSync(provider, 'importing', `Cargando… (${channels} canales live)`, channels)
      await steps.activate(provider)
    },
  )
  const { live, series, vod } = result
  if (live === 0) {
    logImport(`TV import live=0 vod=${vod} series=${series} provider=${provider.id} — credenciales o HTTP`)
    throw new ImportFailure(noChannels)
  }
  if (series === 0 || vod === 0) {
    logImport(`TV fase B inline: series=${series} vod=${vod} provider=${provider.id}`)
    result = withRetry(result, await streamLibrary(steps, account, result))
  }
  await finishTvImport(steps, provider, result)
}

/** Films and series as the second try brought them, or as they were when it brought none. */
export function withRetry(first: TvStreamingImportResult, second: TvStreamingImportResult) {
  const series = second.series > 0 || first.series === 0 ? second : first
  const vod = second.vod > 0 || first.vod === 0 ? second : first
  const failed: ImportedKind[] = first.failed.filter(kind => kind === 'live')
  if (series.failed.includes('series')) failed.push('series')
  if (vod.failed.includes('movie')) failed.push('movie')
  return { live: first.live, series: series.series, vod: vod.vod, failed, total: second.total }
}

/** The rest of a list whose channels are stored already. */
export async function importXtreamVodOnlyTv(steps: ImportSteps, provider: IptvProvider, liveCount: number) {
  steps.update({ showKindProgress: true, liveProgress: 1, seriesProgress: 0, moviesProgress: 0 })
  using account = await openChecked(steps, provider, 0.05)
  await steps.activate(provider)
  await beginTvImport(steps, provider, 'Completando catálogo VOD/series…')
  const result = await streamLibrary(steps, account, { series: 0, vod: 0 })
  await finishTvImport(steps, provider, { ...result, live: liveCount })
}

async function openChecked(steps: ImportSteps, provider: IptvProvider, categoriesProgress: number) {
  const account = await steps.sources.openAccount(provider.id)
  if (!account) throw new ImportFailure(incompleteCredentials, { recorded: false })
  try {
    steps.setImportProgress('Verificando credenciales…', 0.02)
    await account.authenticate()
    steps.setImportProgress('Descargando categorías…', categoriesProgress)
    await account.fetchCategories()
    return account
  } catch (error) {
    account[Symbol.dispose]()
    throw error
  }
}

async function beginTvImport(steps: ImportSteps, provider: IptvProvider, message: string) {
  const { catalog } = steps
  if (provider.lastSyncStatus !== 'new') await steps.recordSync(provider, 'importing', message)
  await catalog.listsChanged()
  catalog.setVodLoadingFlags(true, true)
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

async function finishTvImport(steps: ImportSteps, provider: IptvProvider, result: TvStreamingImportResult) {
  const { live, series, vod, failed, total } = result
  if (live === 0) throw new ImportFailure(noChannels)

  const complete = failed.length === 0
  if (complete) await steps.recordSync(provider, 'ok', `Importación completada (${total} canales).`, total)
  else await steps.recordSync(provider, 'partial', incompleteCatalog(total), total, failed)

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
    `TV import OK live=${live} vod=${vod} series=${series} total=${total} status=${complete ? 'ok' : 'partial'}`,
  )
}

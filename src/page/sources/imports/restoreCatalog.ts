import type { ImportedKind, IptvProvider } from '../../../core/catalog'
import { logImport } from '../../../core/importLog'
import type { ImportRunner } from './ImportSteps'

const freshForMs = 24 * 60 * 60 * 1000
/** The screens come first; only then is an old catalog brought up to date. */
const quickRefreshDelayMs = 8_000

/** Starts from what is stored: all of it, or the channels alone while the rest is imported. */
export async function restoreCatalogFromDatabase(runner: ImportRunner, provider: IptvProvider) {
  if (runner.isImporting) return false
  if (!provider.isM3u) {
    const { live, movie, series } = await runner.data.countStreamsByType(provider.id)
    const counts = `live=${live} vod=${movie} series=${series} provider=${provider.id}`
    if (runner.isImporting) return false
    const isWhole = movie > 0 || series > 0 || provider.lastSyncStatus === 'ok'
    if (live > 0 && isWhole) {
      logImport(`catálogo en disco: ${counts} fresh=${isProviderFresh(provider, runner.clock.now())}`)
      await startFromStore(runner, provider)
      return true
    }
    if (live > 0) {
      logImport(`checkpoint en disco: ${counts} status=${provider.lastSyncStatus} — falta el resto`)
      await startFromCheckpoint(runner, provider, live)
      return true
    }
  }
  logImport(`sin catálogo en disco — descarga completa id=${provider.id} name=${provider.name}`)
  return runner.startImport(provider)
}

/** An import that failed or never came to its end leaves a catalog that wants refreshing, however recent it is. */
export function isProviderFresh(provider: IptvProvider, now: number): boolean {
  return provider.failedKinds.length === 0 && isRecent(provider, now)
}

/** What a refresh has to fetch when the rest is recent; undefined for everything. */
export function missingKinds(provider: IptvProvider, now: number): readonly ImportedKind[] | undefined {
  const { failedKinds } = provider
  return failedKinds.length && !failedKinds.includes('live') && isRecent(provider, now)
    ? failedKinds
    : undefined
}

function isRecent({ lastSyncAt, lastSyncStatus }: IptvProvider, now: number): boolean {
  if (lastSyncAt === null || lastSyncStatus === 'error' || lastSyncStatus === 'importing') return false
  return now - lastSyncAt < freshForMs
}

async function startFromStore(runner: ImportRunner, provider: IptvProvider) {
  const { catalog, data } = runner
  if (!provider.isActive) await runner.activate(provider)
  await data.invalidateCategoryCache(provider.id)
  await catalog.itemsChanged()
  if (!isProviderFresh(provider, runner.clock.now())) {
    runner.clock.after(quickRefreshDelayMs, () => void runner.silentRefreshProvider(provider))
  }
}

async function startFromCheckpoint(runner: ImportRunner, provider: IptvProvider, liveCount: number) {
  const { catalog, data, isTvDevice } = runner
  await runner.activate(provider)
  await data.invalidateCategoryCache(provider.id)
  await catalog.itemsChanged()
  catalog.setVodLoadingFlags(true, true)
  runner
    .startImport(provider, isTvDevice ? { vodOnly: true, liveCount } : {})
    .catch(error => logImport('checkpoint', error))
}

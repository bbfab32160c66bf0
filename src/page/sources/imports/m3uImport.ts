import type { IptvProvider } from '../../../core/catalog'
import { formatCompactCount } from '../../../core/compactCount'
import { logImport } from '../../../core/importLog'
import { ImportError } from '../../../core/sources/importProblems'
import type { ImportSteps } from './ImportSteps'

const downloading = 'Descargando lista M3U…'

export async function importM3uProvider(steps: ImportSteps, provider: IptvProvider) {
  using playlist = await steps.sources.openPlaylist(provider.id)
  if (!playlist) throw new ImportError('noAddress')

  steps.setImportProgress(downloading, 0.05)
  const count = await playlist.download(fraction =>
    steps.setImportProgress(downloading, 0.05 + 0.35 * fraction, { throttled: true }),
  )
  if (count === 0) throw new ImportError('emptyPlaylist')

  steps.setImportProgress('Activando lista…', 0.42)
  steps.setImportProgress(`Guardando ${formatCompactCount(count)} canales…`, 0.48)
  await playlist.store()
  await steps.activate(provider)
  steps.update({ totalCount: count })

  logImport(`M3U import OK channels=${count}`)
  const done = `Importación completada (${count} canales).`
  await steps.recordResult(provider, { total: count, problems: {}, done })
  steps.setImportProgress('Aplicando lista…', 0.98)
  await steps.showImportedList(provider)
  steps.setImportProgress(`${formatCompactCount(count)} canales listos`, 1)
}

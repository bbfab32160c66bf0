import type { IptvProvider } from '../../../core/catalog'
import { formatCompactCount } from '../../../core/compactCount'
import { logImport } from '../../../core/importLog'
import type { PlaylistError, PlaylistImport } from '../../../device/api'
import { ImportFailure } from './ImportFailure'
import type { ImportSteps } from './ImportSteps'

const downloading = 'Descargando lista M3U…'
const notSaved = 'Error al guardar la lista M3U.'

const downloadFailures: Record<PlaylistError['code'], string> = {
  blocked:
    'El servidor está bloqueado por tu operador de Internet (bloqueo antipiratería). El problema no es de la app — contacta con tu proveedor de lista.',
  unreachable:
    'No se puede conectar al servidor de la lista. Puede estar caído o bloqueado por tu operador de Internet.',
  unsaved: notSaved,
  failed: 'Error al descargar la lista M3U.',
}

export async function importM3uProvider(steps: ImportSteps, provider: IptvProvider) {
  using playlist = await steps.sources.openPlaylist(provider.id)
  if (!playlist) throw new ImportFailure('URL M3U vacía.', { recorded: false })

  steps.setImportProgress(downloading, 0.05)
  const count = await download(steps, playlist)
  if (count === 0) throw new ImportFailure('La lista M3U no contiene canales válidos.')

  steps.setImportProgress('Activando lista…', 0.42)
  steps.setImportProgress(`Guardando ${formatCompactCount(count)} canales…`, 0.48)
  await store(playlist)
  await steps.activate(provider)
  steps.update({ totalCount: count })

  logImport(`M3U import OK channels=${count}`)
  await steps.recordSync(provider, 'ok', `Importación completada (${count} canales).`, count)
  steps.setImportProgress('Aplicando lista…', 0.98)
  await steps.showImportedList(provider)
  steps.setImportProgress(`${formatCompactCount(count)} canales listos`, 1)
}

async function download(steps: ImportSteps, playlist: PlaylistImport) {
  try {
    return await playlist.download(fraction =>
      steps.setImportProgress(downloading, 0.05 + 0.35 * fraction, { throttled: true }),
    )
  } catch (error) {
    logImport('M3U download FAIL', error)
    const message = downloadFailures[(error as PlaylistError).code] ?? downloadFailures.failed
    throw new ImportFailure(message, { cause: error })
  }
}

async function store(playlist: PlaylistImport) {
  try {
    await playlist.store()
  } catch (error) {
    logImport('M3U persist FAIL', error)
    throw new ImportFailure(notSaved, { cause: error })
  }
}

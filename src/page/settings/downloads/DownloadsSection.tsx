/*
 * Lists the device's downloads and lets the user cancel, retry, delete, diagnose or play them. The
 * rows read the app's `downloads` store, while the actions go to the device's download service.
 * The status of a download decides its label, icon and color as well as which buttons it gets.
 * Playback prefers the title's entry in its list and falls back to the bare downloaded file.
 * Failures end up in a snack bar, so no action needs handling by its caller.
 */
import { observer } from 'mobx-react-lite'
import {
  type DownloadAsset,
  formatByteSize,
  type OfflineDownloadStatus,
} from '../../../core/downloads/downloadAsset'
import { namesInDownload } from '../../../core/downloads/movedDownload'
import { errorText } from '../../../core/importLog'
import { versionTitle } from '../../../core/titles/shownTitle'
import { startPlayback } from '../../player/startPlayback'
import { showConfirmDialog } from '../../ui/dialogs'
import { FocusTarget } from '../../ui/focus'
import { Icon } from '../../ui/icons/Icon'
import type { IconName } from '../../ui/icons/icons'
import { replaceSnackBar } from '../../ui/routes'
import { SettingsSectionCard, SettingsSectionHeader } from '../../ui/rows/SettingsCard'
import { SettingsRow } from '../../ui/rows/SettingsRow'
import { ProgressLine } from '../../ui/states/ProgressLine'
import { type AppObjects, useAppObjects } from '../../window/AppObjects'
import { bilingual } from '../../window/language'
import styles from './DownloadsSection.module.css'
import { listedTitle } from './listedTitle'

/**
 * Keyed by the status type, so the compiler demands an entry for any status that is added.
 * `DownloadRow` destructures the tuples by position, so their order matters.
 */
const looks: Record<OfflineDownloadStatus, [label: string, icon: IconName, color: string]> = {
  queued: ['En cola', 'recents', 'rgb(255 255 255 / 70%)'],
  downloading: ['Descargando', 'download', 'var(--accent)'],
  completed: ['Completada', 'success', '#69f0ae'],
  failed: ['Error', 'error', '#ff5252'],
  cancelled: ['Cancelada', 'close', '#ffab40'],
}

/**
 * Shared by the messages of this section. Those that report an error spread it and add `error`.
 */
const brief = { durationMs: 4000 }

/** All downloads on this device, including pending, failed and cancelled ones. */
export const DownloadsSection = observer(() => {
  const app = useAppObjects()
  // Being not ready is kept apart from being empty. Otherwise the section would claim that there
  // are no downloads while the manager is still starting.
  const { isReady, newestFirst } = app.downloads
  // Deletes the completed downloads only. With the statuses completed, failed and completed, two
  // are deleted and the failed one stays in the list with its own buttons.
  const clearCompletedDownloads = async () => {
    const isMeant = await showConfirmDialog({
      title: 'Limpiar descargas completadas',
      message: 'Elimina archivos locales ya descargados',
      cancel: bilingual('Cancelar', 'Cancel'),
      confirm: bilingual('Eliminar', 'Delete'),
      destructive: true,
    })
    if (!isMeant) return
    // Deletes one after the other. If a deletion rejects, the loop ends, the remaining downloads
    // stay, and the caller's `catch` shows the error in place of the success message below.
    for (const { assetId, status } of newestFirst) {
      if (status === 'completed') await app.device.downloads.deleteDownload(assetId)
    }
    replaceSnackBar('Descargas completadas eliminadas.', brief)
  }
  return (
    <>
      <SettingsSectionHeader title="Descargas" />
      <SettingsSectionCard>
        {!isReady ? (
          <SettingsRow icon="download" title="Inicializando gestor offline..." />
        ) : newestFirst.length === 0 ? (
          <SettingsRow
            icon="download"
            title="No hay descargas offline todavía"
            subtitle="Descarga contenido Xtream VOD desde sus fichas"
          />
        ) : (
          <>
            {newestFirst.map(asset => (
              <DownloadRow key={asset.assetId} asset={asset} />
            ))}
            <SettingsRow
              icon="delete"
              title="Limpiar descargas completadas"
              subtitle="Elimina archivos locales ya descargados"
              onSelect={() => void clearCompletedDownloads().catch(tellFailure)}
            />
          </>
        )}
      </SettingsSectionCard>
    </>
  )
})

/**
 * Takes the error as its only argument, so it can be passed directly to `catch`.
 */
const tellFailure = (error: unknown) => replaceSnackBar(errorText(error), { ...brief, error: true })

const DownloadRow = observer(({ asset }: { asset: DownloadAsset }) => {
  // The percentage is clamped before rounding: a `progress` of 0.376 gives 38%, 1.2 gives 100% and
  // a negative value 0%. The line gets a value only above 0, so at the start it is drawn without
  // one beside the text 0%. An error text of nothing but spaces is not shown.
  const { status, progress, lastError, downloadedBytes } = asset
  const [label, icon, color] = looks[status]
  // `episode` is undefined for anything without an episode name. The name then takes one paragraph
  // without `data-short`; otherwise both paragraphs carry it.
  const [name, episode] = namesOf(asset)
  return (
    <div className={styles.download}>
      <Icon name={icon} size={20} color={color} />
      <div className={styles.texts}>
        <p className={styles.name} data-short={episode ? '' : undefined}>
          {name}
        </p>
        {episode && (
          <p className={styles.name} data-short="">
            {episode}
          </p>
        )}
        <p className={styles.state}>
          {label} · {formatByteSize(downloadedBytes)}
        </p>
        {status === 'downloading' && (
          <div className={styles.progress}>
            <ProgressLine value={progress > 0 ? progress : undefined} thickness={4} />
            {Math.round(Math.min(1, Math.max(0, progress)) * 100)}%
          </div>
        )}
        {status === 'failed' && lastError?.trim() && <p className={styles.failure}>{lastError}</p>}
      </div>
      <div className={styles.actions}>
        <Actions asset={asset} />
      </div>
    </div>
  )
})

/** One line for the series and one for the episode, so that a long series name can't hide which episode it is. */
function namesOf(asset: DownloadAsset): [name: string, episode?: string] {
  const [name, episode] = namesInDownload(asset)
  if (episode === undefined) return [versionTitle({ name })]
  // Drops whatever precedes the season and episode number, since the first line already names the
  // series: "Marea S2 E3 Parte 3" becomes "S2 E3 Parte 3". Case doesn't matter, and a name without
  // such a number is kept whole.
  return [versionTitle({ name }), /\bS\d+\s*E\d.*/i.exec(episode)?.[0] ?? episode]
}

const Actions = ({ asset }: { asset: DownloadAsset }) => {
  const app = useAppObjects()
  const { assetId, status } = asset
  const { downloads } = app.device
  // Returns a handler, so the work starts on select and not during rendering. A rejection is shown
  // as a message instead of being left unhandled.
  const act = (work: () => Promise<unknown>) => () => void work().catch(tellFailure)
  // Shared by the finished, failed and cancelled states. A queued or running download offers only
  // cancelling.
  const remove = (
    <Action icon="delete" label="Eliminar" onSelect={act(() => downloads.deleteDownload(assetId))} />
  )
  switch (status) {
    case 'queued':
    case 'downloading':
      return <Action icon="close" label="Cancelar" onSelect={act(() => downloads.cancelDownload(assetId))} />
    // Diagnosis and playback catch their own errors to give them a specific prefix, so they aren't
    // wrapped in `act`.
    case 'completed':
      return (
        <>
          <Action
            icon="repair"
            label="Diagnóstico proxy"
            onSelect={() => void runProxyDiagnostics(app, asset)}
          />
          <Action
            icon="play"
            label="Reproducir offline"
            onSelect={() => void playOfflineDownload(app, asset)}
          />
          {remove}
        </>
      )
    // Covers `failed` and `cancelled`. A newly added status would also end up here and offer a
    // retry.
    default:
      return (
        <>
          <Action icon="refresh" label="Reintentar" onSelect={act(() => downloads.retryDownload(assetId))} />
          {remove}
        </>
      )
  }
}

const Action = ({ icon, label, onSelect }: { icon: IconName; label: string; onSelect: () => void }) => (
  <FocusTarget
    label={`download_${label}`}
    className={styles.action}
    aria-label={label}
    title={label}
    onSelect={onSelect}
  >
    <Icon name={icon} size={18} />
  </FocusTarget>
)

async function playOfflineDownload(app: AppObjects, asset: DownloadAsset) {
  const { assetId, isAdult } = asset
  const title = namesOf(asset).join(' — ')
  try {
    // A failed lookup counts as not listed, so a download can still be played from its file when
    // the list can't be read.
    const listed = await listedTitle(app, asset).catch(() => undefined)
    if (listed) {
      await startPlayback(app, listed, { returnsToOpener: true })
      return
    }
    // `using` disposes of the session when the block is left, even if `playUrl` or the playback
    // throws. The `await` on `startPlayback` is therefore essential: without it the session would
    // be disposed of before that call has settled.
    using session = await app.device.downloads.openOfflineSession(assetId)
    await startPlayback(app, { type: 'download', url: await session.playUrl(), title, isAdult })
  } catch (error) {
    replaceSnackBar(`No se pudo abrir reproducción offline: ${errorText(error)}`, brief)
  }
}

async function runProxyDiagnostics({ device }: AppObjects, { assetId }: DownloadAsset) {
  replaceSnackBar('Ejecutando diagnóstico del proxy offline...', brief)
  try {
    // Two kinds of failure are told apart: a diagnosis that ran and found a problem returns `ok:
    // false` with its own message, while one that couldn't run rejects and is caught below.
    const { ok, message } = await device.downloads.runOfflineProxyDiagnostics(assetId)
    replaceSnackBar(message, { ...brief, error: !ok })
  } catch (error) {
    replaceSnackBar(`Diagnóstico falló: ${errorText(error)}`, { ...brief, error: true })
  }
}

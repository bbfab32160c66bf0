import { useEffect, useRef, useState } from 'react'
import { buildEpisodeUrl, parseXtreamSeriesUrl, seriesStreamUrlFor } from '../../core/addresses/seriesAddress'
import { type SeriesEpisode, type StreamItem, streamItemKey } from '../../core/catalog'
import type { OfflineStartOutcome } from '../../core/downloads/downloadAsset'
import { episodeName } from '../../core/downloads/movedDownload'
import { errorText } from '../../core/importLog'
import { isAdultItem } from '../../core/titles/adult'
import { cleanEpisodeTitle } from '../../core/titles/seasons'
import type { DownloadedItem } from '../../device/api'
import { replaceSnackBar } from '../ui/routes'
import { type AppObjects, useAppObjects } from '../window/AppObjects'
import { canDownloadItem } from './canDownloadItem'
import { ensureDownloadDisclaimerAccepted } from './ensureDownloadDisclaimerAccepted'

type Outcomes = Record<OfflineStartOutcome, string>

const filmOutcomes: Outcomes = {
  started: 'Descarga offline iniciada.',
  alreadyDownloading: 'Esta descarga ya está en progreso.',
  alreadyCompleted: 'Este contenido ya está descargado.',
  blockedNotXtreamVod: 'Solo puedes descargar VOD Xtream.',
}

/** State and action for a film's download button. Call it in an observer. */
export function useDownload(item: StreamItem) {
  const app = useAppObjects()
  const [isPreparing, setPreparing] = useState(false)
  const isThere = useIsThere()
  const start = async () => {
    if (isPreparing || !(await ensureDownloadDisclaimerAccepted(app.preferences)) || !isThere()) return
    setPreparing(true)
    await startDownload(app, { ...item, isAdult: isAdultItem(item) }, filmOutcomes, isThere)
    if (isThere()) setPreparing(false)
  }
  return {
    isOffered: canDownloadItem(item, app.catalog.providers),
    isDownloaded: app.downloads.isDownloaded(item),
    isPreparing,
    start: isPreparing ? undefined : () => void start(),
  }
}

/**
 * The item to download for an episode. It has the episode's own address, and its name consists of the series' name and
 * the episode's title. Undefined if the series isn't from a provider account.
 */
export function episodeItem(
  { catalog }: Pick<AppObjects, 'catalog'>,
  series: StreamItem,
  episode: SeriesEpisode,
): Omit<DownloadedItem, 'isAdult'> | undefined {
  const address = parseXtreamSeriesUrl(seriesStreamUrlFor(series, catalog.providers) ?? '')
  if (!address) return undefined
  return {
    id: series.id,
    name: episodeName(series.name, episode),
    url: buildEpisodeUrl(address, episode.id, episode.containerExtension),
    type: 'series',
    providerId: series.providerId,
  }
}

/** Starts downloading an episode, and shows whether that worked. */
export async function downloadEpisode(
  app: AppObjects,
  series: StreamItem,
  seasonKey: string,
  episode: SeriesEpisode,
) {
  const item = episodeItem(app, series, episode)
  if (!item || !canDownloadItem(series, app.catalog.providers)) return
  if (!(await ensureDownloadDisclaimerAccepted(app.preferences))) return
  const title = cleanEpisodeTitle(episode.title, episode.episodeNumber, series.name)
  await startDownload(
    app,
    {
      ...item,
      isAdult: isAdultItem(series),
      episode: { ...episode, seriesKey: streamItemKey(series), seasonKey },
    },
    {
      started: `Descarga iniciada: ${title}`,
      alreadyDownloading: 'Este episodio ya se está descargando.',
      alreadyCompleted: 'Este episodio ya está descargado.',
      blockedNotXtreamVod: 'Solo puedes descargar VOD Xtream.',
    },
  )
}

async function startDownload(
  { device }: AppObjects,
  item: DownloadedItem,
  outcomes: Outcomes,
  isThere = () => true,
) {
  try {
    const outcome = await device.downloads.startDownload(item)
    if (isThere()) replaceSnackBar(outcomes[outcome], { durationMs: 4000 })
  } catch (error) {
    if (isThere()) replaceSnackBar(`Error al descargar: ${errorText(error)}`, { durationMs: 4000 })
  }
}

/** Returns a function that checks whether the screen is still open. Call that after each `await`. */
function useIsThere() {
  const isThere = useRef(false)
  useEffect(() => {
    isThere.current = true
    return () => {
      isThere.current = false
    }
  }, [])
  return () => isThere.current
}

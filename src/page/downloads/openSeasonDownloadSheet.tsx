import { observer } from 'mobx-react-lite'
import type { SeriesEpisode, StreamItem } from '../../core/catalog'
import { cleanEpisodeTitle, seasonLabel, shownEpisodeNumber } from '../../core/titles/seasons'
import { FocusTarget } from '../ui/focus'
import { Icon } from '../ui/icons/Icon'
import { openSheet, replaceSnackBar } from '../ui/routes'
import { type AppObjects, useAppObjects } from '../window/AppObjects'
import styles from './downloads.module.css'
import { ensureDownloadDisclaimerAccepted } from './ensureDownloadDisclaimerAccepted'
import { downloadEpisode, episodeItem } from './useDownload'

interface Season {
  series: StreamItem
  seasonKey?: string
  episodes: readonly SeriesEpisode[]
}

/** Lets the viewer choose an episode of a season to download. */
export async function openSeasonDownloadSheet(app: AppObjects, season: Season) {
  if (!(await ensureDownloadDisclaimerAccepted(app.preferences))) return
  const { series, seasonKey, episodes } = season
  if (!episodes.length || seasonKey === undefined) {
    replaceSnackBar('No hay episodios disponibles para descargar.', { durationMs: 4000 })
    return
  }
  const label = `Descargar episodio · ${seasonLabel(seasonKey)}`
  const chosen = await openSheet<SeriesEpisode>(
    close => <SeasonDownloadSheet series={series} episodes={episodes} label={label} onChosen={close} />,
    { radius: 20, background: '#131313', label },
  )
  if (chosen) await downloadEpisode(app, series, seasonKey, chosen)
}

interface Props extends Pick<Season, 'series' | 'episodes'> {
  label: string
  onChosen: (episode: SeriesEpisode) => void
}

const SeasonDownloadSheet = observer(({ series, episodes, label, onChosen }: Props) => {
  const app = useAppObjects()
  return (
    <div className={styles.season}>
      <h2>
        <Icon name="download" size={20} color="var(--accent)" />
        {label}
      </h2>
      <div className={styles.episodes}>
        {episodes.map((episode, index) => {
          const item = episodeItem(app, series, episode)
          const isDownloaded = item !== undefined && app.downloads.isDownloaded(item)
          return (
            <FocusTarget
              key={`${episode.id} ${index}`}
              label={`download_${index}`}
              className={styles.episode}
              disabled={isDownloaded}
              onSelect={() => onChosen(episode)}
            >
              <span>
                {shownEpisodeNumber(episode, index)} —{' '}
                {cleanEpisodeTitle(episode.title, episode.episodeNumber, series.name)}
                {isDownloaded && <small>Ya descargado</small>}
              </span>
              <Icon name={isDownloaded ? 'success' : 'download'} size={20} color="var(--accent)" />
            </FocusTarget>
          )
        })}
      </div>
    </div>
  )
})

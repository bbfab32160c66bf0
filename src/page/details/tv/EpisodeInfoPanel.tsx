import type { SeriesEpisode } from '../../../core/catalog'
import { twoDigits } from '../../../core/time/playbackTime'
import { cleanEpisodeTitle } from '../../../core/titles/seasons'
import styles from './EpisodeInfoPanel.module.css'

interface Props {
  seriesName: string
  episodes: readonly SeriesEpisode[]
  /** Index of the selected episode: the last one focused or, at first, the one to resume. */
  index: number
  /** The synopsis of the series, for episodes without their own. */
  synopsis: string
}

/** Describes the selected episode. */
export const EpisodeInfoPanel = ({ seriesName, episodes, index, synopsis }: Props) => {
  const episode = episodes[Math.max(0, Math.min(index, episodes.length - 1))]
  const text = episode?.plot ?? synopsis
  return (
    <div className={styles.panel}>
      <h2 className={styles.heading}>EPISODIO SELECCIONADO</h2>
      {episode && (
        <p className={styles.title}>
          E{twoDigits(episode.episodeNumber)} —{' '}
          {cleanEpisodeTitle(episode.title, episode.episodeNumber, seriesName)}
        </p>
      )}
      <div className={styles.text}>{text.trim() ? text : <em>Sin sinopsis disponible</em>}</div>
    </div>
  )
}

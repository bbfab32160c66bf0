import { observer } from 'mobx-react-lite'
import { seasonChipLabel, seasonLabel } from '../../core/titles/seasons'
import { FocusTarget } from '../ui/focus'
import { Icon } from '../ui/icons/Icon'
import { CrossFade } from '../ui/motion'
import { ProgressRing } from '../ui/states/ProgressRing'
import { StateMessage } from '../ui/states/StateMessage'
import { EpisodeList } from './EpisodeList'
import type { SeriesSeasons } from './SeriesSeasons'
import styles from './SeriesSections.module.css'

/** Buttons to select a season. Reserves their space while the seasons load. */
export const SeasonsSection = observer(({ seasons }: { seasons: SeriesSeasons }) => {
  const { phase, seasonKeys } = seasons
  if (phase !== 'loaded' && phase !== 'loading' && !seasonKeys.length) return null
  return (
    <section>
      <h2 className={styles.heading}>TEMPORADAS</h2>
      <div className={styles.chips}>
        {seasonKeys.map(key => (
          <SeasonChip
            key={key}
            label={seasonChipLabel(key)}
            isSelected={key === seasons.seasonKey}
            onSelect={() => seasons.selectSeason(key)}
          />
        ))}
        {phase === 'loaded' && !seasonKeys.length && (
          <p className={styles.none}>No hay temporadas en la respuesta del servidor.</p>
        )}
      </div>
    </section>
  )
})

interface ChipProps {
  label: string
  isSelected: boolean
  onSelect: () => void
}

const SeasonChip = ({ label, isSelected, onSelect }: ChipProps) => (
  <FocusTarget
    label={`season_${label}`}
    className={styles.chip}
    aria-pressed={isSelected}
    scrollTo={{ alignment: 0.1 }}
    onSelect={onSelect}
  >
    <span>{label}</span>
  </FocusTarget>
)

/** Resumes the series. Renders nothing if the series wasn't started, or has been watched to the end. */
export const ResumeEpisodeButton = observer(({ seasons }: { seasons: SeriesSeasons }) => {
  const { whereLeft } = seasons
  if (whereLeft === undefined) return null
  return (
    <FocusTarget label="resume_episode" className={styles.resume} onSelect={() => void seasons.goOn()}>
      <Icon name="playCircle" size={40} />
      <p>
        {whereLeft ? 'Reanudar: ' : 'Reanudar'}
        <span>{whereLeft}</span>
      </p>
      <div className={styles.arrow}>
        <Icon name="arrowRight" size={22} />
      </div>
    </FocusTarget>
  )
})

interface EpisodesProps {
  seasons: SeriesSeasons
  picture: string | undefined
  compact?: boolean
}

/** The episodes of the chosen season, or why there are none. */
export const EpisodesSection = observer(({ seasons, picture, compact }: EpisodesProps) => {
  const { episodes, seasonKey, phase } = seasons
  return (
    <section className={styles.episodes}>
      {phase !== 'noSeasons' && <h2 className={styles.heading}>EPISODIOS</h2>}
      {phase === 'loading' && <p className={styles.count} />}
      {seasonKey !== undefined && (
        <SeasonEpisodeCount season={seasonLabel(seasonKey)} count={episodes.length} />
      )}
      <CrossFade id={`${phase} ${seasonKey}`} ms={300} rise className={styles.list}>
        <Episodes seasons={seasons} phase={phase} episodes={episodes} picture={picture} compact={compact} />
      </CrossFade>
    </section>
  )
})

const SeasonEpisodeCount = ({ season, count }: { season: string; count: number }) => (
  <p className={styles.count}>
    {season} · {count} {count === 1 ? 'episodio' : 'episodios'}
  </p>
)

/**
 * `phase` and `episodes` are props rather than read from `seasons`, because a list that is fading out must keep showing
 * the previous season.
 */
type ShownEpisodes = EpisodesProps & Pick<SeriesSeasons, 'phase' | 'episodes'>

const Episodes = ({ seasons, phase, episodes, picture, compact }: ShownEpisodes) => {
  // Without an answer from the server, these are the downloaded episodes.
  const list = episodes.length > 0 && (
    <EpisodeList seasons={seasons} episodes={episodes} picture={picture} compact={compact} onPage />
  )
  switch (phase) {
    case 'loading':
      return (
        <div className={styles.loading}>
          <ProgressRing size={28} />
          Cargando episodios...
        </div>
      )
    case 'noSeasons':
      return (
        <p className={styles.warning}>
          No se pudo leer la URL Xtream de la serie. Comprueba que la importación sea por API Xtream.
        </p>
      )
    case 'noAnswer':
    case 'failed':
      return (
        <>
          {list}
          <div className={list ? undefined : styles.alone}>
            <StateMessage
              error
              icon="error"
              title={
                phase === 'failed'
                  ? 'Error al cargar detalles del servidor.'
                  : 'No se pudo obtener la información de la serie.'
              }
              text={
                phase === 'failed'
                  ? 'Comprueba la conexión o inténtalo de nuevo.'
                  : 'El servidor no respondió, la respuesta está vacía o el JSON no es válido.'
              }
              action={{ label: 'Reintentar', icon: 'refresh', onSelect: () => void seasons.load() }}
            />
          </div>
        </>
      )
    case 'loaded':
      return list || <StateMessage icon="series" title="No hay episodios disponibles" />
  }
}

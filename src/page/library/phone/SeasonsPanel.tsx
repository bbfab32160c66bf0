import { observer } from 'mobx-react-lite'
import { seasonChipLabel } from '../../../core/titles/seasons'
import { shownTitle } from '../../../core/titles/shownTitle'
import { EpisodeList } from '../../details/EpisodeList'
import type { SeriesSeasons } from '../../details/SeriesSeasons'
import type { TitleMetadata } from '../../details/TitleMetadata'
import { FocusTarget } from '../../ui/focus'
import { ProgressRing } from '../../ui/states/ProgressRing'
import { StateMessage } from '../../ui/states/StateMessage'
import { SidePanel } from './SidePanel'
import styles from './SidePanel.module.css'

interface Props {
  seasons: SeriesSeasons
  metadata: TitleMetadata
}

/** Tablets in landscape: the seasons and episodes of the chosen series. */
export const SeasonsPanel = observer(({ seasons, metadata }: Props) => (
  <SidePanel icon="rows" heading="TEMPORADAS Y EPISODIOS">
    {seasons.seasonKeys.length > 0 && (
      <div className={styles.chips}>
        {seasons.seasonKeys.map(season => (
          <FocusTarget
            key={season}
            label={`season_${season}`}
            className={styles.chip}
            aria-pressed={season === seasons.seasonKey}
            onSelect={() => seasons.selectSeason(season)}
          >
            {seasonChipLabel(season)}
          </FocusTarget>
        ))}
      </div>
    )}
    <Episodes seasons={seasons} metadata={metadata} />
  </SidePanel>
))

const Episodes = observer(({ seasons, metadata }: Props) => {
  const { phase, episodes, info, series, seasonKey } = seasons
  const retry = { label: 'Reintentar', icon: 'refresh', onSelect: () => void seasons.load() } as const
  switch (phase) {
    case 'loading':
      return (
        <div className={styles.loading}>
          <ProgressRing size={24} />
        </div>
      )
    case 'noSeasons':
      return (
        <StateMessage
          icon="series"
          title={seasons.isOneEpisode ? shownTitle(series) : 'URL Xtream no válida para esta serie.'}
          action={{ label: 'Reproducir', icon: 'play', onSelect: () => void seasons.play() }}
        />
      )
    case 'noAnswer':
      return (
        <StateMessage
          error
          icon="error"
          title="No se pudo cargar temporadas."
          text="Comprueba la conexión o la URL Xtream."
          action={retry}
        />
      )
    case 'failed':
      return (
        <StateMessage
          error
          icon="error"
          title="Error al cargar temporadas."
          text="Inténtalo de nuevo."
          action={retry}
        />
      )
    case 'loaded':
      if (seasonKey === undefined) return <p className={styles.hint}>Esta serie no tiene temporadas</p>
      if (!episodes.length) return <p className={styles.hint}>No hay episodios en esta temporada</p>
      return (
        <div key={seasonKey} className={styles.scroller}>
          <EpisodeList
            seasons={seasons}
            episodes={episodes}
            picture={metadata.posterUrl || info?.cover || series.logo || undefined}
            compact
          />
        </div>
      )
  }
})

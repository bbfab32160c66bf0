import { observer } from 'mobx-react-lite'
import { type RefObject, useEffect, useRef, useState } from 'react'
import type { StreamItem } from '../../../../core/catalog'
import { formatRemainingTime } from '../../../../core/time/formatRemainingTime'
import { twoDigits } from '../../../../core/time/playbackTime'
import { cleanEpisodeTitle } from '../../../../core/titles/seasons'
import { shownTitle, shownYear } from '../../../../core/titles/shownTitle'
import { TvEpisodeList } from '../../../details/TvEpisodeList'
import { type SeasonChips, TvSeasonChipRow } from '../../../details/TvSeasonChipRow'
import { FocusNode } from '../../../ui/focus'
import { Icon } from '../../../ui/icons/Icon'
import { VersionStrip } from '../../../ui/posters/VersionStrip'
import { ProgressRing } from '../../../ui/states/ProgressRing'
import { TvActionBar } from '../TvActionBar'
import type { TvLibrary } from '../TvLibraryScreen'
import { lastWatchedLine } from './lastWatchedLine'
import type { SeriesPreview } from './SeriesPreview'
import styles from './SeriesPreviewPanel.module.css'

interface Props {
  library: TvLibrary
  preview: SeriesPreview
  onPlay: (index: number) => void
  onDetails: (series: StreamItem) => void
}

/** Panel next to the grid, about the focused series and its episodes. */
export const SeriesPreviewPanel = observer((props: Props) => {
  const series = props.library.screen.selected
  const [details] = useState(() => new FocusNode('tv_series_preview_open'))
  const [chip] = useState(() => new FocusNode('tv_series_chip_0'))
  const chips = useRef<SeasonChips>(null)
  const { library, preview } = props
  const { focus } = library
  useEffect(() => {
    focus.enterPanel = () => {
      // Focuses the seasons if the selected series has any and they have loaded. Until then, those of the previous
      // series may still be visible.
      if (preview.isLoaded && chip.canFocus) chips.current?.focusSelected()
      else details.focus()
    }
  }, [focus, details, chip, preview])
  // If "Detalles" has the focus when the seasons load, moves the focus to them: the viewer was waiting for them.
  const { isLoaded } = preview
  useEffect(() => {
    if (isLoaded && details.hasFocus) chips.current?.focusSelected()
  }, [isLoaded, details])

  if (!series) return <p className={styles.nothing}>Selecciona una serie</p>
  const focusBelowActions = () => {
    if (library.screen.versions.length > 1) focus.versions.nodeAt(0).focus()
    else chips.current?.focusSelected()
  }
  return (
    <div className={styles.panel}>
      <Heading {...props} series={series} details={details} onDown={focusBelowActions} />
      <LastWatched preview={preview} />
      <VersionStrip
        versions={library.screen.versions}
        current={series}
        nodeFor={index => focus.versions.nodeAt(index)}
        onSelect={library.screen.selectVersion}
        onUp={() => details.focus()}
        onDown={() => chips.current?.focusSelected()}
      />
      <Texts {...props} series={series} />
      <h3 className={styles.title}>TEMPORADAS</h3>
      <Seasons {...props} series={series} chip={chip} chips={chips} onUp={() => details.focus()} />
    </div>
  )
})

interface PartProps extends Props {
  series: StreamItem
}

const Heading = observer(
  ({ series, details, onDetails, onDown }: PartProps & { details: FocusNode; onDown: () => void }) => {
    const year = shownYear(series)
    return (
      <div className={styles.heading}>
        <div className={styles.texts}>
          <h2 className={styles.name}>{shownTitle(series)}</h2>
          <div className={styles.chips}>
            {series.categoryName && <span className={styles.group}>{series.categoryName}</span>}
            {year && <span>{year}</span>}
          </div>
        </div>
        <TvActionBar
          small
          item={series}
          label="tv_series_preview"
          actions={[{ node: details, icon: 'info', label: 'Detalles', onSelect: () => onDetails(series) }]}
          onDown={onDown}
        />
      </div>
    )
  },
)

const LastWatched = observer(({ preview }: Pick<Props, 'preview'>) => {
  const line = lastWatchedLine(preview.seasons?.history ?? [])
  if (!line) return null
  const { label, watchedFraction, remainingSeconds } = line
  return (
    <div className={styles.lastWatched}>
      <p>
        <Icon name="play" size={12} />
        <span>{label}</span>
        {remainingSeconds !== undefined && (
          <i className={styles.left}>{formatRemainingTime(remainingSeconds)}</i>
        )}
      </p>
      {watchedFraction !== undefined && (
        <div className={styles.bar}>
          <i style={{ width: `${100 * watchedFraction}%` }} />
        </div>
      )}
    </div>
  )
})

/** Describes the series or the focused episode. */
const Texts = observer(({ library, preview, series }: PartProps) => {
  const { episodes, place, seasons } = preview
  const episode = library.focus.zone === 'episodes' ? episodes[place.index] : undefined
  const text = episode?.plot?.trim() || seasons?.info?.plot?.trim()
  return (
    <>
      <h3 className={styles.title}>{episode ? 'EPISODIO' : 'SINOPSIS'}</h3>
      <div className={styles.synopsis}>
        {episode && (
          <p className={styles.episode}>
            E{twoDigits(episode.episodeNumber)} —{' '}
            {cleanEpisodeTitle(episode.title, episode.episodeNumber, series.name)}
          </p>
        )}
        {text ? (
          <p className={styles.plot}>{text}</p>
        ) : (
          seasons?.phase !== 'loading' && <em>Sin sinopsis disponible</em>
        )}
      </div>
    </>
  )
})

interface SeasonsProps extends PartProps {
  chip: FocusNode
  chips: RefObject<SeasonChips | null>
  onUp: () => void
}

const Seasons = observer(({ library, preview, series, onPlay, chip, chips, onUp }: SeasonsProps) => {
  const [firstEpisode] = useState(() => new FocusNode('tv_series_ep_0'))
  const { seasons, place, episodes } = preview
  if (!seasons || seasons.phase === 'loading') {
    return (
      <p className={styles.state}>
        <ProgressRing size={12} />
        Cargando episodios…
      </p>
    )
  }
  if (seasons.isOneEpisode) return null
  if (!seasons.info) return <p className={styles.state}>No se pudieron cargar los episodios</p>
  return (
    <>
      <div data-zone="seasons">
        <TvSeasonChipRow
          compact
          ref={chips}
          seasons={seasons.info.seasons}
          selected={place.seasonKey}
          firstNode={chip}
          onSelect={preview.selectSeason}
          onLeft={() => library.focus.focusGrid()}
          onUp={onUp}
          onDown={() => firstEpisode.focus()}
        />
      </div>
      <h3 className={styles.title}>EPISODIOS</h3>
      <div className={styles.episodes} data-zone="episodes">
        <TvEpisodeList
          compact
          season={place.seasonKey}
          seriesName={series.name}
          episodes={episodes}
          firstNode={firstEpisode}
          onFocused={preview.selectEpisode}
          onPlay={(_, index) => onPlay(index)}
          onUp={() => chips.current?.focusSelected()}
        />
      </div>
    </>
  )
})

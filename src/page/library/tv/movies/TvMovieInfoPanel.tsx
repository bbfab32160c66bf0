import { observer } from 'mobx-react-lite'
import { useEffect, useState } from 'react'
import type { StreamItem } from '../../../../core/catalog'
import { formatRemainingTime } from '../../../../core/time/formatRemainingTime'
import { shownTitle } from '../../../../core/titles/shownTitle'
import { isWatchFinished } from '../../../../core/watching/resume'
import type { TitleMetadata } from '../../../details/TitleMetadata'
import { useTitleMetadata } from '../../../details/useTitleMetadata'
import { Artwork } from '../../../ui/artwork/Artwork'
import { FocusNode } from '../../../ui/focus'
import { MissingPicture } from '../../../ui/posters/missing'
import { VersionStrip } from '../../../ui/posters/VersionStrip'
import { ProgressRing } from '../../../ui/states/ProgressRing'
import { TvActionBar } from '../TvActionBar'
import type { TvLibrary } from '../TvLibraryScreen'
import { useWatchRecords } from '../useWatchRecords'
import styles from './TvMovieInfoPanel.module.css'

interface Props {
  library: TvLibrary
  onPlay: (film: StreamItem) => void
  onDetails: (film: StreamItem) => void
}

/** Delay before metadata is requested, so that passing over a film sends no request. */
const restMs = 300

/** Panel next to the grid, with the synopsis and progress of the focused film. */
export const TvMovieInfoPanel = observer((props: Props) => {
  const { screen, focus } = props.library
  const film = screen.selected
  const metadata = useTitleMetadata(film && { item: film }, { restMs })
  if (!film) return <p className={styles.nothing}>Selecciona una película</p>
  return (
    <div className={styles.panel}>
      <div className={styles.light}>
        <Artwork src={film.logo ?? undefined} widest={80} />
      </div>
      <div className={styles.picture}>
        <Artwork
          src={film.logo ?? undefined}
          fit="contain"
          widest={400}
          fallback={<MissingPicture icon="movie" size={32} name={shownTitle(film)} />}
        />
      </div>
      <h2 className={styles.name}>{shownTitle(film)}</h2>
      <Tags film={film} metadata={metadata} />
      {/* Hidden while the focus is in this panel, where OK presses its buttons. */}
      {screen.isOpened && focus.zone === 'grid' && <p className={styles.hint}>OK·OK → Detalles</p>}
      <Watching {...props} film={film} />
      <h3 className={styles.title}>SINOPSIS</h3>
      <Synopsis metadata={metadata} />
    </div>
  )
})

interface TagsProps {
  film: StreamItem
  metadata: TitleMetadata
}

const Tags = observer(({ film, metadata: { year, rating } }: TagsProps) => (
  <div className={styles.tags}>
    {year && <span>{year}</span>}
    {film.categoryName && <span className={styles.group}>{film.categoryName}</span>}
    {film.qualityTag && <span className={styles.quality}>{film.qualityTag}</span>}
    {rating && <span className={styles.rating}>★ {rating} / 10</span>}
  </div>
))

const Watching = observer(({ library, film, onPlay, onDetails }: Props & { film: StreamItem }) => {
  const { screen, focus } = library
  const [details] = useState(() => new FocusNode('tv_preview_details'))
  const [play] = useState(() => new FocusNode('tv_preview_play'))
  useEffect(() => {
    focus.enterPanel = () => play.focus()
  }, [focus, play])

  const latest = useWatchRecords(film).find(({ episodeId }) => !episodeId.trim())
  const isBegun = latest && latest.lastPosition >= 1 && latest.totalDuration >= 1 && !isWatchFinished(latest)
  const down = screen.versions.length > 1 ? () => focus.versions.nodeAt(0).focus() : undefined
  return (
    <>
      {isBegun && (
        <div className={styles.progress}>
          <p>Quedan {formatRemainingTime(latest.totalDuration - latest.lastPosition).replace('−', '')}</p>
          <div className={styles.bar}>
            <i style={{ width: `${(100 * latest.lastPosition) / latest.totalDuration}%` }} />
          </div>
        </div>
      )}
      <div className={styles.actions}>
        <TvActionBar
          item={film}
          label="tv_preview"
          actions={[
            {
              node: details,
              icon: 'info',
              label: 'Más detalles',
              shortText: 'Detalles',
              onSelect: () => onDetails(film),
            },
            {
              node: play,
              icon: 'play',
              label: isBegun ? 'Continuar viendo' : 'Ver película',
              shortText: isBegun ? 'Continuar' : 'Ver',
              onSelect: () => onPlay(film),
            },
          ]}
          onDown={down}
        />
        <VersionStrip
          versions={screen.versions}
          current={film}
          nodeFor={index => focus.versions.nodeAt(index)}
          onSelect={screen.selectVersion}
          onUp={() => play.focus()}
          onDown={() => {}}
        />
      </div>
    </>
  )
})

const Synopsis = observer(({ metadata: { overview, isLoading } }: { metadata: TitleMetadata }) =>
  overview ? (
    <p className={styles.synopsis}>{overview}</p>
  ) : isLoading ? (
    <ProgressRing size={14} />
  ) : (
    <p className={styles.missing}>Sin sinopsis disponible.</p>
  ),
)

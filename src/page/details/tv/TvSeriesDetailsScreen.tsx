/*
 * Shows a series in two columns: facts and buttons on the left, seasons and episodes on the right.
 * One OpenedSeries and one set of focus nodes are created when the page mounts and handed to both
 * columns, so a season or episode picked on the right is also what the play button on the left
 * uses. Arrow keys cross the columns through these shared nodes. The jump to the right goes
 * through a handler that Episodes installs once its season chips exist.
 */
import { observer } from 'mobx-react-lite'
import { type ReactNode, useEffect, useRef, useState } from 'react'
import type { StreamItem } from '../../../core/catalog'
import { seasonCountText } from '../../../core/titles/seasons'
import { shownTitle, shownYear } from '../../../core/titles/shownTitle'
import { Artwork } from '../../ui/artwork/Artwork'
import { FocusNode, FocusScope, hasMovedOn, onKeys, TvFocusHighlight } from '../../ui/focus'
import { afterFrame } from '../../ui/focus/FocusNode'
import { Icon } from '../../ui/icons/Icon'
import { ProgressRing } from '../../ui/states/ProgressRing'
import { useAppObjects, useCatalog } from '../../window/AppObjects'
import { TitlePoster } from '../TitlePoster'
import { type EpisodeRows, TvEpisodeList } from '../TvEpisodeList'
import { TvSeasonChipRow } from '../TvSeasonChipRow'
import type { TitlePageProps } from '../titlePages'
import { useItemToday } from '../useItemToday'
import { EpisodeInfoPanel } from './EpisodeInfoPanel'
import { OpenedSeries } from './OpenedSeries'
import styles from './TvSeriesDetailsScreen.module.css'

/**
 * Both objects outlive a single render: the screen keeps them in state, and the parts call them
 * or, for `focus.seasons`, overwrite a field.
 */
interface PartProps {
  opened: OpenedSeries
  focus: ReturnType<typeof newFocus>
}

/**
 * Builds fresh nodes for each mounted page. The object is deliberately mutable, since `seasons` is
 * replaced later without a re-render.
 */
const newFocus = () => ({
  back: new FocusNode('tv_sd_back'),
  play: new FocusNode('tv_sd_play'),
  favorite: new FocusNode('tv_sd_fav'),
  firstChip: new FocusNode('tv_sd_chip0'),
  firstEpisode: new FocusNode('tv_sd_ep0'),
  /** Focuses the button of the current season. Set by `Episodes` once the seasons are shown; does nothing before. */
  seasons: () => {},
})

/** Seasons and episodes of a series from the user's lists, on the TV. */
export const TvSeriesDetailsScreen = ({ item, goOn = false, close }: TitlePageProps) => {
  const app = useAppObjects()
  // The initializer runs on mount alone, so a later render with a different `item` or `goOn` keeps
  // the same OpenedSeries. Another series needs a newly mounted screen.
  const [opened] = useState(() => new OpenedSeries(app, item, { goOn }))
  const today = useItemToday(item)
  const [focus] = useState(newFocus)
  // What `follow` returns becomes the effect's cleanup, so following ends when the page unmounts.
  useEffect(() => opened.follow(), [opened])
  const name = shownTitle(item)
  return (
    <div className={styles.screen}>
      <div className={styles.light}>
        <Artwork src={item.logo ?? undefined} shownWidth={60} />
      </div>
      <FocusScope label="tv_series_details" className={styles.page}>
        <header className={styles.header}>
          <TvFocusHighlight
            node={focus.back}
            borderRadius={8}
            autofocus={!goOn}
            onSelect={close}
            onKey={onKeys({ down: () => focus.play.focus() })}
          >
            <div className={styles.back}>
              <Icon name="back" size={16} />
              Atrás
            </div>
          </TvFocusHighlight>
          <span className={styles.series}>{name}</span>
        </header>
        <div className={styles.columns}>
          <Series opened={opened} focus={focus} item={today} name={name} goOn={goOn} />
          <div className={styles.episodes}>
            <Episodes opened={opened} focus={focus} name={name} />
          </div>
        </div>
      </FocusScope>
    </div>
  )
}

/**
 * `item` is the value from `useItemToday`, not the one the page was opened with, so the poster,
 * the tags and the favorite state follow the current list entry.
 */
interface SeriesProps extends PartProps {
  item: StreamItem
  name: string
  goOn: boolean
}

const Series = observer(({ opened, focus, item, name, goOn }: SeriesProps) => {
  const { favorites } = useCatalog()
  const isFavorite = favorites.isFavorite(item)
  const { info } = opened
  // Trimming turns a plot of blanks into an empty string, which then counts as missing: "  "
  // becomes "" and the fallback text appears. During loading neither is drawn, so the fallback
  // doesn't flash before the plot arrives.
  const plot = info?.plot?.trim()
  const year = shownYear(item)
  // Looks up `focus.seasons` at the moment of the key press, because Episodes replaces it after
  // this column has been drawn. Passing the function itself would keep the initial one that does
  // nothing.
  const right = () => (opened.seasonCount ? focus.seasons() : undefined)
  return (
    <div className={styles.about}>
      <div className={styles.head}>
        <div className={styles.poster}>
          <TitlePoster item={item} better={undefined} fit="cover" iconSize={36} />
        </div>
        <div>
          <h1 className={styles.name}>{name}</h1>
          <div className={styles.tags}>
            {item.categoryName && <span className={styles.group}>{item.categoryName}</span>}
            {year && <span>{year}</span>}
            {info && <span>{seasonCountText(opened.seasonCount)}</span>}
          </div>
        </div>
      </div>
      <h2 className={styles.heading}>SINOPSIS</h2>
      <div className={styles.synopsis}>{plot || (!opened.isLoading && <em>Sin sinopsis disponible</em>)}</div>
      <TvFocusHighlight
        className={styles.button}
        node={focus.play}
        borderRadius={9}
        // While the seasons load, a second OK must not close the page; after playback, OK resumes.
        autofocus={goOn}
        onSelect={opened.playSelected}
        onKey={onKeys({
          // Up and down form a chain of back, play and favorite. The favorite button has no `down`
          // handler, so the chain ends there.
          up: () => focus.back.focus(),
          down: () => focus.favorite.focus(),
          right,
        })}
      >
        <div className={styles.play}>
          <Icon name="play" size={20} />
          Reproducir
        </div>
      </TvFocusHighlight>
      <TvFocusHighlight
        className={styles.button}
        node={focus.favorite}
        borderRadius={9}
        onSelect={() => void favorites.toggleFavorite(item)}
        onKey={onKeys({ up: () => focus.play.focus(), right })}
      >
        <div className={styles.favorite} aria-pressed={isFavorite}>
          <Icon name={isFavorite ? 'favorite' : 'notFavorite'} size={16} />
          {isFavorite ? 'Quitar de Mis Series' : 'Añadir a Mis Series'}
        </div>
      </TvFocusHighlight>
    </div>
  )
})

/**
 * The order of the checks matters: loading comes first, because `info` may still be absent then
 * and would otherwise show the error message. A series that is a single episode leaves the column
 * empty, and the list is drawn last, when `info` is certain.
 */
const Episodes = observer(({ opened, focus, name }: PartProps & { name: string }): ReactNode => {
  const { info, place, episodes } = opened
  const rows = useRef<EpisodeRows>(null)
  // Plays an episode and afterwards puts the focus on the episode that playback has reached, which
  // need not be the one started. Starting index 2 and watching on to index 4 brings the focus to
  // row 4.
  const play = async (index: number) => {
    await opened.play(index)
    // Read before the list is drawn: if playback has reached another season, drawing it may move the focus to another
    // episode, which changes `place`.
    const { index: reached } = opened.place
    // Waits a frame so that the rows for the reached season can be drawn first. If `hasMovedOn()`
    // is true the focus is left alone, and `rows.current` is null when the list is no longer
    // mounted.
    afterFrame(() => hasMovedOn() || rows.current?.focusAt(reached))
  }
  if (opened.isLoading) {
    return (
      <div className={`${styles.state} ${styles.late}`}>
        <ProgressRing size={22} />
        Cargando episodios…
      </div>
    )
  }
  if (opened.isOneEpisode) return null
  if (!info) {
    return (
      <div className={styles.state}>
        <Icon name="error" size={44} />
        No se pudieron cargar los episodios
      </div>
    )
  }
  return (
    <>
      <h2 className={styles.heading}>TEMPORADAS</h2>
      <TvSeasonChipRow
        ref={chips => {
          // This ref callback is a new function on each render, so React calls the old one with
          // null and the new one with the current chips. After an unmount, `chips` is null and the
          // handler does nothing.
          focus.seasons = () => chips?.focusSelected()
        }}
        seasons={info.seasons}
        selected={place.seasonKey}
        firstNode={focus.firstChip}
        onSelect={opened.selectSeason}
        onLeft={() => focus.play.focus()}
        onDown={() => focus.firstEpisode.focus()}
      />
      <h2 className={styles.heading}>EPISODIOS</h2>
      <div className={styles.list}>
        <TvEpisodeList
          ref={rows}
          season={place.seasonKey}
          seriesName={name}
          episodes={episodes}
          firstNode={focus.firstEpisode}
          onFocused={opened.selectEpisode}
          onPlay={(_, index) => void play(index)}
          onUp={() => focus.seasons()}
          onLeft={() => focus.play.focus()}
        />
      </div>
      <hr className={styles.divider} />
      <EpisodeInfoPanel
        seriesName={name}
        episodes={episodes}
        index={place.index}
        synopsis={info.plot ?? ''}
      />
    </>
  )
})

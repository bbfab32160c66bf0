/*
 * Draws the page of a film or series and picks one of three layouts for it: `Phone`,
 * `UprightTablet` or `Panes`. `TitlePage` settles the item and whether there are seasons, then
 * passes the same props to the layout, which spreads them into small shared parts. Whether
 * `seasons` is present decides between the series and the film form throughout. Parts that read
 * observable state are observers, so the page fills in piece by piece as metadata, seasons and
 * related titles arrive.
 */
import { observer } from 'mobx-react-lite'
import type { ReactNode } from 'react'
import type { StreamItem } from '../../core/catalog'
import { shownYear, versionTitle } from '../../core/titles/shownTitle'
import { openSeasonDownloadSheet } from '../downloads/openSeasonDownloadSheet'
import { useDownload } from '../downloads/useDownload'
import { TmdbAttribution } from '../ui/brand/TmdbAttribution'
import { FocusTarget } from '../ui/focus'
import { FormActionButton } from '../ui/forms/FormActionButton'
import { HeaderIconButton, TwoPaneLayout } from '../ui/frame'
import { Icon } from '../ui/icons/Icon'
import { ProgressLine } from '../ui/states/ProgressLine'
import { useAppObjects } from '../window/AppObjects'
import { useDeviceLayout, windowLayout } from '../window/layout'
import { openTrailerDialog } from './openTrailerDialog'
import type { RelatedTitles } from './RelatedTitles'
import { RelatedTitlesSection } from './RelatedTitlesSection'
import type { SeriesSeasons } from './SeriesSeasons'
import { EpisodesSection, ResumeEpisodeButton, SeasonsSection } from './SeriesSections'
import { TitleBackdrop } from './TitleBackdrop'
import type { TitleMetadata } from './TitleMetadata'
import styles from './TitlePage.module.css'
import { TitlePoster } from './TitlePoster'
import { TrailerButton } from './TrailerButton'
import { useItemToday } from './useItemToday'

/** What the page of a film or series from the lists shows, in any layout. */
interface Props {
  item: StreamItem
  metadata: TitleMetadata
  related: RelatedTitles
  /** Only for series. */
  seasons?: SeriesSeasons
  /** Undefined while there is nothing to play. */
  onPlay: (() => void) | undefined
  /** Shown if there is no synopsis. */
  noSynopsis: string
  close: () => void
}

/**
 * The page of a film or series on phones and tablets, in three layouts: one column on phones, a header above a column
 * on tablets in portrait, two panes on tablets in landscape.
 */
export const TitlePage = observer(({ seasons, ...opened }: Props) => {
  // `seasons` is held back here and returned to the props only for a real series, so that each
  // `seasons &&` below can rely on it. All parts get the item from `useItemToday` instead of the
  // one the page was opened with.
  const title = { ...opened, item: useItemToday(opened.item) }
  // M3U lists have an item for each episode, which is shown like a film.
  const page: Props = seasons && !seasons.isOneEpisode ? { ...title, seasons } : title
  const { deviceClass } = useDeviceLayout()
  // Phones in landscape use the tablet's portrait layout: in a single column, the poster alone would fill the screen.
  const isLow = windowLayout.height < 520
  // Tablets in landscape are tested first and get `Panes` however low the window is. Otherwise
  // height counts: a phone window 400 high gets `UprightTablet`, one 520 high gets `Phone`. Each
  // layout is a different component, so a change of layout mounts the page's content anew.
  const Form =
    deviceClass === 'tabletLandscape'
      ? Panes
      : deviceClass === 'tabletPortrait' || isLow
        ? UprightTablet
        : Phone
  return (
    <div className={styles.page}>
      <TitleBackdrop item={page.item} metadata={page.metadata} />
      <div className={styles.form}>
        <Form {...page} />
      </div>
    </div>
  )
})

/**
 * One row holds the main button, which resumes the episode where the viewer left off or else
 * plays. For a film `seasons?.whereLeft` is undefined too, so it gets the play button. The trailer
 * is a sign in that row for a series, but a full button beside the download for a film.
 */
const Phone = observer((page: Props) => {
  const { item, metadata, seasons, related } = page
  return (
    <div className={styles.phone} data-kind={item.type}>
      <BackButton {...page} />
      <PagePoster {...page} iconSize={60} />
      <Names item={item} />
      <div className={styles.row}>
        {seasons?.whereLeft === undefined ? (
          <PlayButton {...page} />
        ) : (
          <ResumeEpisodeButton seasons={seasons} />
        )}
        {seasons && <TrailerSign metadata={metadata} />}
        <HeartButton item={item} />
      </div>
      <div className={styles.more}>
        <DownloadButton {...page} />
        {!seasons && <TrailerButton metadata={metadata} variant="filled" />}
      </div>
      <Synopsis {...page} />
      {seasons && (
        <>
          <SeasonsSection seasons={seasons} />
          <EpisodesSection seasons={seasons} picture={pictureOf(page)} />
        </>
      )}
      <RelatedTitlesSection related={related} />
      {metadata.details && <TmdbAttribution />}
    </div>
  )
})

/**
 * The season list sits beside the poster, while the episodes get a box of their own below. Unlike
 * on phones, `Actions` can show the play and resume buttons together.
 */
const UprightTablet = observer((page: Props) => {
  const { item, seasons, related } = page
  return (
    <div className={styles.upright} data-kind={item.type}>
      <BackButton {...page} />
      <div className={styles.head}>
        <PagePoster {...page} iconSize={54} />
        <div className={styles.facts}>
          <Names item={item} />
          {seasons && <SeasonsSection seasons={seasons} />}
          <Actions {...page} />
        </div>
      </div>
      <div className={styles.box}>
        <Synopsis {...page} />
      </div>
      {seasons && (
        <div className={styles.box}>
          <EpisodesSection seasons={seasons} picture={pictureOf(page)} />
        </div>
      )}
      <RelatedBox related={related} />
    </div>
  )
})

/**
 * In a series the right pane is taken up by seasons and episodes, so the synopsis moves to the
 * left one in a shortened form. A film has it on the right.
 */
const Panes = observer((page: Props) => {
  const { item, seasons, related } = page
  return (
    <TwoPaneLayout
      padding={[16, 14, 16, 14]}
      left={() => (
        <div className={styles.left}>
          <BackButton {...page} />
          <PagePoster {...page} iconSize={54} />
          <Names item={item} />
          {seasons && (
            <div className={styles.shortSynopsis}>
              <Synopsis {...page} />
            </div>
          )}
          <Actions {...page} />
        </div>
      )}
      right={() => (
        <div className={styles.right} data-kind={item.type}>
          {seasons ? (
            <>
              <div className={styles.box}>
                <SeasonsSection seasons={seasons} />
              </div>
              <div className={`${styles.box} ${styles.episodes}`}>
                <EpisodesSection seasons={seasons} picture={pictureOf(page)} compact />
              </div>
            </>
          ) : (
            <div className={styles.box}>
              <Synopsis {...page} />
            </div>
          )}
          <RelatedBox related={related} />
        </div>
      )}
    />
  )
})

/**
 * Returns null while there are no titles, so that no empty frame shows. The list is read here, so
 * its arrival renders this box again and not the whole layout.
 */
const RelatedBox = observer(({ related }: { related: RelatedTitles }) =>
  related.titles.length ? (
    <div className={styles.box}>
      <RelatedTitlesSection related={related} />
    </div>
  ) : null,
)

/** The metadata service's poster, or else the cover from the series' server or the picture in the list. */
const pictureOf = ({ item, metadata, seasons }: Props) =>
  metadata.posterUrl || seasons?.info?.cover || item.logo || undefined

/**
 * Leaves out `item.logo`, which `pictureOf` includes, because `TitlePoster` already shows the
 * item's own picture underneath. Only the metadata service's poster fills the frame; a cover from
 * the series' server is shown whole.
 */
const PagePoster = observer((page: Props & { iconSize: number }) => {
  const { item, metadata, seasons, iconSize } = page
  return (
    <div className={styles.poster}>
      <TitlePoster
        item={item}
        better={metadata.posterUrl || seasons?.info?.cover || undefined}
        fills={metadata.posterUrl !== undefined}
        iconSize={iconSize}
      />
    </div>
  )
})

const BackButton = ({ close }: Props) => (
  <div className={styles.back}>
    <HeaderIconButton icon="back" tooltip="Volver" color="rgb(255 255 255 / 70%)" onSelect={close} />
  </div>
)

/**
 * Missing parts are dropped before joining, so a film without a known year shows its category
 * alone, with no stray dot.
 */
const Names = ({ item }: { item: StreamItem }) => (
  <div className={styles.names}>
    <h1>{versionTitle(item)}</h1>
    <p>{[shownYear(item), item.categoryName.trim()].filter(Boolean).join(' · ')}</p>
  </div>
)

/** Buttons that appear late come last, so that the others don't move. */
const Actions = observer((page: Props) => (
  <div className={styles.actions}>
    <PlayButton {...page} />
    <DownloadButton {...page} />
    <FavoriteButton item={page.item} />
    <TrailerButton metadata={page.metadata} />
    {page.seasons && <ResumeEpisodeButton seasons={page.seasons} />}
  </div>
))

const PlayButton = ({ onPlay }: Props) => (
  <FormActionButton icon="play" label="REPRODUCIR" onSelect={onPlay} />
)

/** The trailer button of a series on phones. It is beside the play button, because the page needs the space below. */
const TrailerSign = observer(({ metadata: { trailerKey } }: Pick<Props, 'metadata'>) => {
  // Unlike `TrailerButton`, this keeps no space while the key is still undefined: unknown and
  // absent both render nothing.
  const app = useAppObjects()
  if (!trailerKey) return null
  return (
    <FocusTarget
      label="trailer"
      className={styles.sign}
      aria-label="VER TRÁILER"
      onSelect={() => void openTrailerDialog(app, trailerKey)}
    >
      <Icon name="trailer" size={30} color="#fff" />
    </FocusTarget>
  )
})

/** Downloads a film. For a series, opens a sheet to choose an episode of the season shown. */
const DownloadButton = observer(({ item, seasons }: Props) => {
  const app = useAppObjects()
  // Both hooks must run before the early returns below, since React needs the same hooks in the
  // same order on each render.
  const { isOffered, isPreparing, isDownloaded, start } = useDownload(item)
  if (!isOffered) return null
  if (seasons) {
    const openSeason = () => void openSeasonDownloadSheet(app, seasons)
    // Without a handler until loading ends, as there is no season to choose from yet.
    const onSelect = seasons.phase === 'loading' ? undefined : openSeason
    return <FormActionButton variant="outlined" icon="download" label="DESCARGAR..." onSelect={onSelect} />
  }
  // Downloaded wins over preparing if both are set, in the label as well as the icon.
  return (
    <FormActionButton
      variant="outlined"
      icon={isDownloaded ? 'success' : 'download'}
      label={isDownloaded ? 'DESCARGADA' : isPreparing ? 'PREPARANDO...' : 'DESCARGAR'}
      onSelect={start}
    />
  )
})

const FavoriteButton = observer(({ item }: { item: StreamItem }) => {
  const { favorites } = useAppObjects().catalog
  // Read during render, so the heart and label change as soon as the favorites do.
  const isFavorite = favorites.isFavorite(item)
  return (
    <FormActionButton
      variant="outlined"
      leading={<Heart isFavorite={isFavorite} size={20} />}
      label={isFavorite ? 'EN FAVORITOS' : 'AÑADIR A FAVORITOS'}
      onSelect={() => void favorites.toggleFavorite(item)}
    />
  )
})

/**
 * Has no visible text, so the ARIA attributes carry its name and whether it is on.
 */
const HeartButton = observer(({ item }: { item: StreamItem }) => {
  const { favorites } = useAppObjects().catalog
  const isFavorite = favorites.isFavorite(item)
  return (
    <FocusTarget
      label="favorite"
      className={styles.sign}
      aria-label="Favorito"
      aria-pressed={isFavorite}
      onSelect={() => void favorites.toggleFavorite(item)}
    >
      <Heart isFavorite={isFavorite} size={36} />
    </FocusTarget>
  )
})

const Heart = ({ isFavorite, size }: { isFavorite: boolean; size: number }) => (
  <Icon
    name={isFavorite ? 'favorite' : 'notFavorite'}
    size={size}
    color={isFavorite ? 'var(--favorite)' : '#fff'}
  />
)

const Synopsis = observer(({ metadata, seasons, noSynopsis }: Props): ReactNode => {
  // `metadata.overview` already falls back on the provider's description in the list; the plot
  // from the series' server comes last. `||` also passes over empty texts.
  const text = metadata.overview || seasons?.info?.plot?.trim()
  // Either source may still bring a text, so `noSynopsis` has to wait until both have finished. A
  // text that is already there is shown without waiting and may be replaced by the service's
  // later.
  const isLoading = metadata.isLoading || seasons?.phase === 'loading'
  return (
    <section className={styles.synopsis}>
      <h2 className={styles.heading}>SINOPSIS</h2>
      {text ? <p>{text}</p> : isLoading ? <ProgressLine thickness={2} /> : <p>{noSynopsis}</p>}
    </section>
  )
})

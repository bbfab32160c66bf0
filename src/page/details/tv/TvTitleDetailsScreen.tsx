/*
 * Draws the TV page of one title and turns its buttons into playback, favorites, a trailer or
 * another page. The props come in two shapes, an item from the user's lists or a title from the
 * metadata service, and `openedTitle` reduces both to one. From that, TvTitle supplies the copies
 * and the resume position, TitleMetadata the texts and pictures, and TitleFocus the focus nodes.
 * The parts below are observers, so each redraws by itself when something it reads changes. Films
 * are played through `watchVersion`, whichever button or automatic start asks for it.
 */
import { observer } from 'mobx-react-lite'
import { type ReactNode, useEffect, useState } from 'react'
import { type StreamItem, streamItemKey, type TitleKind } from '../../../core/catalog'
import type { TmdbItem } from '../../../core/discovery/tmdbItem'
import { formatPlaybackTime, runtimeLabel } from '../../../core/time/playbackTime'
import { titleOfItem } from '../../../core/titles/copies'
import { seasonCountText } from '../../../core/titles/seasons'
import { checkParentalForItem } from '../../parental/checkParentalForItem'
import { type StartOptions, startPlayback } from '../../player/startPlayback'
import { TvDetailsButton } from '../../ui/buttons'
import { MetaChip } from '../../ui/chips/chips'
import { FocusScope } from '../../ui/focus'
import { Icon } from '../../ui/icons/Icon'
import { replaceSnackBar } from '../../ui/routes'
import { LoadingLines } from '../../ui/states/LoadingLines'
import { ProgressRing } from '../../ui/states/ProgressRing'
import { type AppObjects, useAppObjects, useCatalog } from '../../window/AppObjects'
import { DetailsBackdrop } from '../DetailsBackdrop'
import { openTitleDetails, openTmdbTitle } from '../openTitleDetails'
import { openTrailerDialog } from '../openTrailerDialog'
import type { TitleMetadata } from '../TitleMetadata'
import { TitlePoster } from '../TitlePoster'
import type { TitlePageProps, TmdbTitlePageProps } from '../titlePages'
import { useTitleMetadata } from '../useTitleMetadata'
import { CatalogVersionButton } from './CatalogVersionButton'
import { confirmUhdPlayback } from './confirmUhdPlayback'
import { SimilarTitleCard } from './SimilarTitleCard'
import { TitleFocus } from './TitleFocus'
import { type OpenedTitle, TvTitle } from './TvTitle'
import styles from './TvTitleDetailsScreen.module.css'

/**
 * The same three objects go to each part of the page. They are passed whole rather than as values,
 * so that a part reads, and therefore observes, just what it needs.
 */
interface PartProps {
  title: TvTitle
  metadata: TitleMetadata
  focus: TitleFocus
}

/** Details of a film or series on the TV, whether the user has it or not, and the ways to watch it. */
export const TvTitleDetailsScreen = observer((props: TitlePageProps | TmdbTitlePageProps) => {
  const app = useAppObjects()
  // Computed again on each render, but TvTitle keeps the result of the first one. Later results
  // affect just the pictures drawn here.
  const opened = openedTitle(props)
  const metadata = useTitleMetadata('item' in props ? props : props.title, { related: 'similar' })
  // Creates both objects once, together, because the focus needs the title. `shown` is a function
  // so that TitleFocus can ask for the current copies and number of similar titles, which change
  // as searches end.
  const [{ title, focus }] = useState(() => {
    const title = new TvTitle(app, opened, metadata)
    const shown = () => ({ versions: title.versions, similarCount: metadata.related.length })
    return { title, focus: new TitleFocus(shown) }
  })
  // `follow` returns the function that stops the reactions and drops a running search, and React
  // calls it on unmount.
  useEffect(() => title.follow(), [title])
  // A title from the metadata service has no item to continue, so this is false for it.
  const goesOn = 'item' in props && props.goOn
  // biome-ignore lint/correctness/useExhaustiveDependencies: once, when the page has appeared
  useEffect(() => {
    // Plays the item the page was opened with and doesn't wait for the search, whose best copy may
    // turn out to be another one. "whereLeft" replaces the default "ask", so the request is to
    // resume without a question.
    if (goesOn) void watchVersion(app, props.item, 'whereLeft')
  }, [])

  const part = { title, metadata, focus }
  return (
    <DetailsBackdrop picture={metadata.backdropUrl ?? opened.backdropUrl}>
      {/* The first button here has the initial focus. The header and the poster therefore come last, and the styles
          move them to the top and left. */}
      <FocusScope label="tv_details_screen" className={styles.page} onKey={focus.onKey}>
        <div className={styles.columns}>
          <div
            className={styles.about}
            ref={element => {
              // React passes null here on unmount, so `focus.page` doesn't keep hold of a removed
              // element.
              focus.page = element
            }}
          >
            <Facts {...part} />
            <Actions {...part} />
            <Versions {...part} />
            <Offers {...part} />
            <SimilarTitles {...part} />
          </div>
          <div className={styles.posterColumn}>
            <div className={styles.poster}>
              <TitlePoster
                item={{ type: title.kind, logo: opened.posterUrl ?? null }}
                better={metadata.posterUrl}
                fit="cover"
                iconSize={60}
              />
            </div>
            <FavoriteButton {...part} />
          </div>
        </div>
        <header className={styles.header}>
          <TvDetailsButton
            node={focus.back}
            icon="back"
            label="Atrás"
            padding="9.5px 15px"
            onSelect={props.close}
          />
          <span>{title.kind === 'movie' ? '🎬  PELÍCULA' : '📺  SERIE'}</span>
        </header>
      </FocusScope>
    </DetailsBackdrop>
  )
})

/**
 * Gives both kinds of props the same shape. The page reads the extra picture addresses itself, as
 * the first choice for the poster and as the substitute backdrop while the metadata has none.
 */
function openedTitle(
  props: TitlePageProps | TmdbTitlePageProps,
): OpenedTitle & { posterUrl?: string; backdropUrl?: string } {
  // Props with a `title` already carry the finished shape. After this line TypeScript knows that
  // the props hold an item.
  if ('title' in props) return props.title
  // An opener that says nothing about `isCopyChosen` counts as a choice made in the user's lists,
  // so copies in the item's language come first. An opener for which that is untrue must pass
  // false.
  const { item, isCopyChosen = true } = props
  // Whatever isn't a series is treated as a film, which later decides the labels and whether a
  // resume position exists.
  const kind: TitleKind = item.type === 'series' ? 'series' : 'movie'
  const known = titleOfItem(item)
  const posterUrl = item.logo ?? undefined
  return { kind, title: item.name.trim(), known, item, isCopyChosen, posterUrl }
}

/**
 * The chips and the synopsis wait for the metadata, but the name doesn't: TvTitle falls back to
 * the name known on opening, and the placeholder appears just when that is empty too.
 */
const Facts = observer(({ title, metadata }: PartProps) => {
  const { details, isLoading, overview, year } = metadata
  // True also for an opened item that the search hasn't found, because `versions` then starts with
  // it. The chip that uses this still stays hidden until the metadata has loaded.
  const isOwned = title.versions.length > 0
  return (
    <>
      <div className={styles.chips}>
        {isLoading ? (
          [60, 40, 70].map(width => <i key={width} className={styles.skeleton} style={{ width }} />)
        ) : (
          <>
            {details?.genres[0]?.name && (
              <MetaChip>
                <span className={styles.genre}>{details.genres[0].name.toUpperCase()}</span>
              </MetaChip>
            )}
            {year && <MetaChip>{year}</MetaChip>}
            {lengthOf(metadata) && <MetaChip>{lengthOf(metadata)}</MetaChip>}
            {details?.voteAverage !== undefined && (
              <MetaChip>
                <span className={styles.rating}>★ {details.voteAverage.toFixed(1)}</span>
              </MetaChip>
            )}
            {isOwned && <MetaChip tone="owned">✓ En tu catálogo</MetaChip>}
          </>
        )}
      </div>
      <h1 className={styles.name}>
        {title.name || (isLoading && <i className={styles.skeleton} style={{ width: 280, height: 32 }} />)}
      </h1>
      <div className={styles.synopsis}>
        {isLoading ? (
          <div className={styles.late}>
            <LoadingLines />
          </div>
        ) : overview ? (
          <p>{overview}</p>
        ) : (
          <em>Sin sinopsis disponible</em>
        )}
      </div>
    </>
  )
})

/**
 * Prefers the running time and falls back to the number of seasons. A missing or zero value counts
 * as unknown: 0 minutes and 3 seasons gives the text for 3 seasons, and with neither the result is
 * undefined and no chip is drawn.
 */
function lengthOf({ details }: TitleMetadata): string | undefined {
  const { runtimeMinutes, seasonCount } = details ?? {}
  if (runtimeMinutes) return runtimeLabel(runtimeMinutes)
  return seasonCount ? seasonCountText(seasonCount) : undefined
}

/**
 * A favorite is a copy in the user's lists, not the title as such, so the button works on `best`
 * and is disabled without one. When a search brings up a better copy, the button shows and changes
 * the state of that one.
 */
const FavoriteButton = observer(({ title, focus }: PartProps) => {
  const { favorites } = useCatalog()
  const { best } = title
  const isFavorite = best !== undefined && favorites.isFavorite(best)
  return (
    <TvDetailsButton
      node={focus.favorite}
      width={172}
      padding="9.5px 8px"
      icon={isFavorite ? 'favorite' : 'notFavorite'}
      label={isFavorite ? 'En Mis Favoritos' : 'Añadir a Favoritos'}
      active={isFavorite}
      enabled={best !== undefined}
      onSelect={() => best && void favorites.toggleFavorite(best)}
    />
  )
})

/**
 * The large buttons act on the best copy. Resuming has its own button, drawn when there is a
 * position to resume from.
 */
const Actions = observer(({ title, metadata: { trailerKey }, focus }: PartProps) => {
  const app = useAppObjects()
  const { best, kind, resumeSeconds } = title
  // Called without an argument, `from` stays undefined and `watchVersion` applies its default of
  // asking. The resume button passes its seconds, so 300 starts at 5:00 without that question.
  const watch = (from?: StartOptions['from']) => {
    // The message waits for the search to end. Until then a press without a copy does nothing,
    // since a copy may still turn up.
    if (best) void watchVersion(app, best, from)
    else if (!title.isSearching) replaceSnackBar('No encontrado en tu catálogo actual')
  }
  return (
    <div className={styles.actions}>
      <TvDetailsButton
        node={focus.play}
        variant="primary"
        icon="play"
        label={kind === 'movie' ? 'Ver ahora' : 'Ver episodios'}
        padding="9.5px 20px"
        faded={!best && !title.isSearching}
        onSelect={() => watch()}
      />
      {resumeSeconds && (
        <TvDetailsButton node={focus.goOn} onSelect={() => watch(resumeSeconds)}>
          <span className={styles.goOn}>
            <Icon name="recents" size={16} />
            {`Continuar  ${formatPlaybackTime(resumeSeconds)}`}
          </span>
        </TvDetailsButton>
      )}
      {trailerKey && (
        <TvDetailsButton
          node={focus.trailer}
          icon="trailer"
          label="Tráiler"
          onSelect={() => void openTrailerDialog(app, trailerKey)}
        />
      )}
    </div>
  )
})

/**
 * Plays a film, or opens the seasons of a series. By default, asks whether to resume a film in progress: if it started
 * over whenever OK is pressed again after leaving it, the viewer's position would be lost.
 */
async function watchVersion(app: AppObjects, version: StreamItem, from: StartOptions['from'] = 'ask') {
  // A series has no single video to play, so its own page with the episodes opens instead. This
  // returns before the checks below, and `from` isn't used.
  if (version.type === 'series') return openTitleDetails(version)
  // The parental check comes first, and `||` stops there if it fails, so the UHD question isn't
  // asked about a film that may not be played. Refusing either one ends the call before playback
  // starts.
  if (!(await checkParentalForItem(app, version)) || !(await confirmUhdPlayback(version))) return
  const options = { from, entersHistory: false, returnsToOpener: true }
  await startPlayback(app, { type: 'movie', film: version }, options)
}

/**
 * Goes through three states: copies as soon as there are some, an empty list with a waiting sign
 * while the search runs, and the message once it has ended without copies.
 */
const Versions = observer(({ title, focus }: PartProps) => {
  const app = useAppObjects()
  const { versions, kind, isSearching } = title
  // Copies already shown hide the waiting sign, so a repeated search after an import doesn't
  // disturb the list. The React key and the focus node come from the copy rather than its index,
  // so a button keeps its identity when a better copy is inserted above it.
  const isOwned = versions.length > 0
  return (
    <Section heading="📦  EN TU CATÁLOGO" count={versions.length} isWaiting={isSearching && !isOwned}>
      {isOwned || isSearching ? (
        <div className={styles.versions}>
          {versions.map((version, index) => (
            <CatalogVersionButton
              key={streamItemKey(version)}
              item={version}
              kind={kind}
              node={focus.nodeOf(version)}
              label={`tv_det_cat_${index}`}
              onSelect={() => void watchVersion(app, version)}
            />
          ))}
        </div>
      ) : (
        <p className={styles.missing}>{'😶  No encontrado en tu catálogo actual'}</p>
      )}
    </Section>
  )
})

/** The streaming services that have the title. Shown only if no copy was found in the active list. */
const Offers = observer(({ title: { versions, isSearching, offers } }: PartProps) =>
  versions.length === 0 && !isSearching && offers.length > 0 ? (
    <Section heading="🎬  DÓNDE VER">
      <div className={styles.chips}>
        {offers.slice(0, 6).map(offer => (
          <MetaChip key={offer}>{offer}</MetaChip>
        ))}
      </div>
    </Section>
  ) : null,
)

const SimilarTitles = observer(({ title: { kind }, metadata, focus }: PartProps) => {
  const { related } = metadata
  // Placeholders stand in just until the first related title arrives. If loading ends with none,
  // both lists are empty and the heading remains alone.
  const isComing = metadata.isLoadingRelated && related.length === 0
  // Opens the page of the other title without waiting for it. The parameter hides nothing here,
  // because the outer `title` was reduced to its `kind` above.
  const open = (title: TmdbItem) => void openTmdbTitle(title)
  return (
    <Section heading={kind === 'movie' ? '🎬  SIMILARES' : '📺  SIMILARES'}>
      <div className={styles.similar}>
        {isComing && Array.from({ length: 8 }, (_, i) => <i key={i} className={styles.coming} />)}
        {related.map((title, index) => (
          <SimilarTitleCard
            key={title.id}
            node={focus.similar.nodeAt(index)}
            title={title.title}
            picture={title.poster_path}
            onSelect={() => open(title)}
          />
        ))}
      </div>
    </Section>
  )
})

/**
 * With `count` and `isWaiting` left out, the heading shows its text alone, as for the streaming
 * services and the similar titles.
 */
interface SectionProps {
  heading: string
  count?: number
  isWaiting?: boolean
  children: ReactNode
}

/**
 * A count of 0 isn't drawn, so an empty section shows no number beside its heading. The comparison
 * also matters for React, which would print a bare 0 from `count && …`.
 */
const Section = ({ heading, count = 0, isWaiting = false, children }: SectionProps) => (
  <section className={styles.section}>
    <h2 className={styles.heading}>
      {heading}
      {count > 0 && <b>{count}</b>}
      {isWaiting && (
        <span className={styles.late}>
          <ProgressRing size={10} />
          Buscando…
        </span>
      )}
    </h2>
    {children}
  </section>
)

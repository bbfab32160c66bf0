/*
 * Draws the page of a title that was found by its TMDB id, from two observable objects: the
 * metadata, and a UnifiedTitle with the user's copies and the streaming services. The screen
 * creates both, starts them, and hands them whole to smaller observers, which read the fields they
 * need. The large button follows the lookup: it waits, then plays a copy or opens the list of
 * services. Suggestions lead on to further pages of the same kind.
 */
import { observer } from 'mobx-react-lite'
import { useEffect, useRef, useState } from 'react'
import { streamItemKey } from '../../../core/catalog'
import { versionTitle } from '../../../core/titles/shownTitle'
import { Artwork } from '../../ui/artwork/Artwork'
import { TmdbAttribution } from '../../ui/brand/TmdbAttribution'
import { FocusTarget } from '../../ui/focus'
import { FormActionButton } from '../../ui/forms/FormActionButton'
import { HeaderIconButton, MetallicTitle, ScreenHeaderBar } from '../../ui/frame'
import { Icon } from '../../ui/icons/Icon'
import { MissingPicture } from '../../ui/posters/missing'
import { Poster } from '../../ui/posters/Poster'
import { LoadingLines } from '../../ui/states/LoadingLines'
import { StateMessage } from '../../ui/states/StateMessage'
import { useWidth } from '../../ui/useWidth'
import { useAppObjects } from '../../window/AppObjects'
import { useDeviceLayout } from '../../window/layout'
import { openTmdbTitle, tmdbTitleInfo } from '../openTitleDetails'
import type { TitleMetadata } from '../TitleMetadata'
import { TitlePoster } from '../TitlePoster'
import { TrailerButton } from '../TrailerButton'
import type { TmdbTitlePageProps } from '../titlePages'
import { useTitleMetadata } from '../useTitleMetadata'
import { DetailsCard } from './DetailsCard'
import styles from './UnifiedDetailsScreen.module.css'
import { UnifiedTitle } from './UnifiedTitle'
import { openWhereToWatch, WhereToWatch } from './WhereToWatch'

/**
 * The parts get the objects rather than values read from them. Fields must be read inside the
 * observer that shows them, or else a change would render the whole screen again, or not reach the
 * part at all.
 */
interface PartProps {
  title: UnifiedTitle
  metadata: TitleMetadata
}

/**
 * A title found outside the user's lists, on phones and tablets: plays the user's copy, or else shows which services
 * have it.
 */
export const UnifiedDetailsScreen = observer(({ title: info, close }: TmdbTitlePageProps) => {
  const app = useAppObjects()
  const { deviceClass } = useDeviceLayout()
  const metadata = useTitleMetadata(info, { related: 'orTrending' })
  // Created once, with the info of the first render: a later change of the prop wouldn't reach it.
  // The metadata object is also the same in every render, so the title can keep a reference to it.
  const [title] = useState(() => new UnifiedTitle(app, info, metadata))
  // Runs after the layout effect in which useTitleMetadata requests the metadata, so the request
  // comes before the title searches the list and waits for further names. The function that follow
  // returns is the cleanup: it stops the reactions and discards lookups that are still running.
  useEffect(() => title.follow(), [title])
  const part = { title, metadata }
  // The user's own copies can be played even without an answer from the metadata service.
  const hasFailed = !metadata.isLoading && !metadata.details && title.isLookedUp && title.copies.length === 0
  // The body has three forms: the failure message, two columns on a tablet in landscape, and one
  // column otherwise. Both layouts use the same parts, so a change to a part shows in both.
  return (
    <div className={styles.page}>
      <div className={styles.backdrop}>
        <Artwork src={metadata.backdropUrl ?? info.backdropUrl} fallback={null} />
      </div>
      <div className={styles.header}>
        <ScreenHeaderBar
          leading={<HeaderIconButton icon="back" tooltip="Volver" onSelect={close} />}
          title={
            <MetallicTitle
              text={info.kind === 'movie' ? 'FICHA CINE' : 'FICHA SERIES'}
              fontSize={16}
              letterSpacing={1.3}
            />
          }
          sideWidth={56}
        />
      </div>
      {hasFailed ? (
        <div className={styles.failure}>
          <StateMessage
            error
            icon="cloudOff"
            title="No se pudieron cargar los datos."
            action={{
              label: 'Reintentar',
              icon: 'refresh',
              // close comes before show because show does nothing for a title that hasn't changed.
              // loadOffers needs no such reset: it requests again unless a request is running or
              // services have already been found.
              onSelect: () => {
                metadata.close()
                void metadata.show(info, { related: 'orTrending' })
                void title.loadOffers()
              },
            }}
          />
        </div>
      ) : deviceClass === 'tabletLandscape' ? (
        <div className={styles.wide}>
          <div className={styles.left}>
            <Head {...part} />
          </div>
          <div className={styles.right}>
            <Synopsis {...part} />
            <div className={styles.sections}>
              <Sections {...part} />
            </div>
          </div>
        </div>
      ) : (
        <div className={styles.column}>
          <div className={styles.head}>
            <Head {...part} />
          </div>
          <Synopsis {...part} />
          <Sections {...part} />
        </div>
      )}
    </div>
  )
})

/**
 * The poster, facts and main buttons, shared by both layouts. The title and poster from info are
 * there at once, and the metadata adds a better poster, the year and the rating as they arrive.
 */
const Head = observer((part: PartProps) => {
  const { info } = part.title
  const { details, year } = part.metadata
  // Uses || rather than ??, so an empty genre name also falls back to the kind. A first genre
  // "Drama" gives "DRAMA"; a film without details or genres gives "CINE".
  const kindLabel = details?.genres[0]?.name.toUpperCase() || (info.kind === 'movie' ? 'CINE' : 'SERIES')
  return (
    <>
      <div className={styles.poster}>
        <TitlePoster
          item={{ type: info.kind, logo: info.posterUrl ?? null }}
          better={part.metadata.posterUrl}
          iconSize={54}
        />
      </div>
      <h1 className={styles.title}>{info.title}</h1>
      <p className={styles.facts}>
        <b>{kindLabel}</b>
        {year && <span>{year}</span>}
        {details?.voteAverage !== undefined && (
          <span className={styles.rating}>★ {details.voteAverage.toFixed(1)}</span>
        )}
      </p>
      <Availability {...part} />
      <MainAction {...part} />
      <TrailerButton metadata={part.metadata} />
    </>
  )
})

/**
 * The text says that the title wasn't found even while the search is running; data-known is what
 * tells the two cases apart. React omits an attribute that is undefined but writes false for a
 * data attribute, so data-owned exists just for owned titles, whereas data-known is there in both
 * cases.
 */
const Availability = observer(({ title: { info, copies, isLookedUp } }: PartProps) => {
  const isOwned = copies.length > 0
  return (
    <div className={styles.availability}>
      <span className={styles.origin}>{info.origin === 'ia' ? 'Desde IA' : 'Desde Home'}</span>
      <p data-owned={isOwned || undefined} data-known={isLookedUp}>
        <Icon name={isOwned ? 'success' : 'info'} size={18} />
        {isOwned ? 'Disponible en tu proveedor · lista para ver' : 'No encontrada en tu lista'}
      </p>
    </div>
  )
})

/**
 * Until the list has been searched, the play button is shown busy. Then a copy makes it playable,
 * and no copy replaces it with the button for the services. That can still change back: a later
 * search under the metadata's names may find a copy, and best then brings the play button back.
 */
const MainAction = observer(({ title }: PartProps) => {
  const { best, isLookedUp, isOpening } = title
  return (
    <div className={styles.main}>
      {best || !isLookedUp ? (
        <FormActionButton
          icon="play"
          label="VER AHORA"
          busy={!best || isOpening}
          onSelect={() => best && void title.watch(best)}
        />
      ) : (
        <FormActionButton icon="live" label="DÓNDE VERLA" onSelect={() => void openWhereToWatch(title)} />
      )}
    </div>
  )
})

/**
 * The synopsis, and the user's copies if there are any. An empty overview gets the same fallback
 * text as a missing one. The copies call the same watch method as the large button, so while one
 * is opening, a press on another is ignored.
 */
const Synopsis = observer(({ title, metadata }: PartProps) => (
  <>
    <DetailsCard label="SINOPSIS">
      <div className={styles.synopsis}>
        {metadata.isLoading ? (
          <LoadingLines />
        ) : (
          metadata.overview || 'Sinopsis no disponible para este título en TMDB.'
        )}
      </div>
    </DetailsCard>
    {title.copies.length > 0 && (
      <DetailsCard label="EN TU CATÁLOGO">
        <div className={styles.copies}>
          {title.copies.map(copy => (
            <FocusTarget
              key={streamItemKey(copy)}
              label={copy.name}
              className={styles.copy}
              data-best={copy === title.best || undefined}
              onSelect={() => void title.watch(copy)}
            >
              <Icon name="playCircle" size={22} />
              <div>
                <strong>{versionTitle(copy)}</strong>
                <small>{copy.categoryName.trim() || 'Reproducir'}</small>
              </div>
            </FocusTarget>
          ))}
        </div>
      </DetailsCard>
    )}
  </>
))

const Sections = observer((part: PartProps) => (
  <>
    <Suggestions {...part} />
    <WhereToWatch title={part.title} />
    <TmdbAttribution />
  </>
))

/**
 * Each limit belongs to the larger count: a width of 420 gives 4 columns, 419 gives 3, and 279
 * gives 2.
 */
const suggestionColumns = (width: number) => (width >= 980 ? 5 : width >= 420 ? 4 : width >= 280 ? 3 : 2)

const Suggestions = observer(({ title: { info }, metadata }: PartProps) => {
  // On the outer element, which is rendered even without suggestions, so there is something to
  // measure before they arrive.
  const place = useRef<HTMLDivElement>(null)
  const columns = suggestionColumns(useWidth(() => place.current))
  // The id is both the React key and what the next page is opened with, so titles without a
  // positive id are dropped, as are those with a blank name.
  const titles = metadata.related.map(tmdbTitleInfo).filter(({ tmdbId, title }) => tmdbId > 0 && title.trim())
  // Placeholders fill one row, such as 4 at a width of 500, and appear just while there is nothing
  // to show. Titles that are already there stay visible during another load.
  const isComing = metadata.isLoadingRelated && titles.length === 0
  return (
    <div ref={place}>
      {(isComing || titles.length > 0) && (
        <DetailsCard label="SUGERIDO PARA TI">
          <div
            className={styles.suggestions}
            style={{ gridTemplateColumns: `repeat(${columns}, minmax(0, 1fr))` }}
          >
            {isComing && Array.from({ length: columns }, (_, i) => <i key={i} className={styles.coming} />)}
            {titles.map(title => (
              <Poster
                key={title.tmdbId}
                className={styles.suggestion}
                picture={title.posterUrl}
                missing={<MissingPicture icon="movie" size={28} />}
                caption={<div className={styles.name}>{title.title}</div>}
                captionPlace="below"
                target={{
                  label: title.title,
                  // Suggestions take the kind and origin of this page. The kind decides which
                  // services and copies the next page looks for, and the origin its "Desde IA" or
                  // "Desde Home" label.
                  onSelect: () =>
                    void openTmdbTitle(
                      { ...title, kind: info.kind, origin: info.origin },
                      { replaces: true },
                    ),
                }}
              />
            ))}
          </div>
        </DetailsCard>
      )}
    </div>
  )
})

/*
 * Shows the featured titles in a horizontally scrolling pager, with buttons and dots for the
 * current one. The scroll position decides which title is current: scrolling reports the page in
 * sight to `featured`, whose index then drives the active card, the dots and the trailer look-up.
 * Turns by timer or tap only scroll the pager, so they take the same path as a swipe. Without a
 * current title there is a spinner or a message instead.
 */
import { observer } from 'mobx-react-lite'
import { useEffect, useLayoutEffect, useRef } from 'react'
import { openTrailerDialog } from '../../details/openTrailerDialog'
import { isListArriving } from '../../sources/listActions'
import { Artwork } from '../../ui/artwork/Artwork'
import { FocusTarget } from '../../ui/focus'
import { Icon } from '../../ui/icons/Icon'
import type { IconName } from '../../ui/icons/icons'
import { glideTo } from '../../ui/motion'
import { MissingPicture } from '../../ui/posters/missing'
import { ProgressRing } from '../../ui/states/ProgressRing'
import { StateMessage } from '../../ui/states/StateMessage'
import { useAppObjects } from '../../window/AppObjects'
import { type HomeTitle, keyOfTitle } from '../HomeLists'
import { nothingFeatured } from '../nothingFeatured'
import { openHomeTitle } from '../openHomeTitle'
import styles from './FeaturedCarousel.module.css'
import type { HomeState } from './HomeState'

/**
 * How long a turn to another page takes, in milliseconds.
 */
const turnMs = 500

/** Featured titles as pages side by side, which turn automatically or by swiping. */
export const FeaturedCarousel = observer(({ home }: { home: HomeState }) => {
  const app = useAppObjects()
  const pager = useRef<HTMLDivElement>(null)
  const { featured, trailerKey } = home
  const { items: titles, index, current } = featured

  // Lets `featured` turn the pages without knowing the element. The ref is read at each call, so a
  // turn does nothing while the spinner or the message is shown and there is no pager.
  useEffect(() => {
    featured.moveTo = next => pager.current && turnTo(pager.current, next)
  }, [featured])
  // biome-ignore lint/correctness/useExhaustiveDependencies: new titles start with the first
  useLayoutEffect(() => {
    // Runs before the browser paints and without animation, so new titles don't appear at the old
    // scroll position first.
    pager.current?.scrollTo({ left: 0, behavior: 'instant' })
  }, [titles])
  // Looks again whenever the current title changes. `void` discards the result, because React
  // would take a returned value for a cleanup function.
  useEffect(() => void (current && home.lookForTrailer(current)), [home, current])

  // An empty list counts as loading while a playlist is still arriving; only after that is the
  // message shown.
  if (!current) {
    return (
      <div className={styles.carousel}>
        <div className={styles.empty}>
          {featured.isLoading || isListArriving(app) ? (
            <ProgressRing size={32} color="rgb(255 255 255 / 54%)" />
          ) : (
            <StateMessage {...nothingFeatured(app.catalog, home.lists)} />
          )}
        </div>
      </div>
    )
  }
  // A tap on the current page opens its title, while a tap on a neighbour only turns to it.
  // Pressing the pager drops any inline `scroll-snap-type`, so that the stylesheet's own rule
  // applies to the swipe.
  return (
    <div className={styles.carousel}>
      <div className={styles.stage}>
        <div
          ref={pager}
          className={styles.pager}
          onPointerDown={({ currentTarget }) => currentTarget.style.removeProperty('scroll-snap-type')}
          onScroll={({ currentTarget }) => featured.show(pageInSight(currentTarget))}
        >
          {titles.map((title, i) => (
            <FeaturedCard
              key={keyOfTitle(title)}
              title={title}
              active={i === index}
              onSelect={() =>
                i === index ? openHomeTitle(title) : pager.current && turnTo(pager.current, i)
              }
            />
          ))}
        </div>
        <div className={styles.actions}>
          <FeaturedActionButton
            icon="infoOutline"
            label="Más detalles"
            onSelect={() => void openHomeTitle(current)}
          />
          {trailerKey && (
            <FeaturedActionButton
              icon="play"
              label="Trailer"
              onSelect={() => void openTrailerDialog(app, trailerKey)}
            />
          )}
        </div>
      </div>
      <PageDots count={titles.length} current={index} />
    </div>
  )
})

/**
 * Measures a page rather than the pager, as the two may differ in width. Without pages, or with a
 * width of 0, the pager's width is used.
 */
const pageWidth = (pager: HTMLElement) => pager.firstElementChild?.clientWidth || pager.clientWidth
/**
 * Changes halfway between two pages: with pages 300 wide, a scroll position of 440 gives page 1
 * and 460 gives page 2.
 */
const pageInSight = (pager: HTMLElement) => Math.round(pager.scrollLeft / pageWidth(pager))

/**
 * The reverse of `pageInSight`: with pages 300 wide, page 2 starts at 600.
 */
const turnTo = (pager: HTMLElement, index: number) => glideTo(pager, index * pageWidth(pager), turnMs)

interface CardProps {
  title: HomeTitle
  active: boolean
  onSelect: () => void
}

/**
 * The data attributes are undefined rather than false, because React would write "false" and a
 * selector for the bare attribute would still match. Without a backdrop, even if it is an empty
 * string, the poster is used and the card is marked with `data-poster`.
 */
const FeaturedCard = ({ title, active, onSelect }: CardProps) => {
  const isSeries = title.media_type === 'tv'
  return (
    <div className={styles.page} data-active={active || undefined} onClick={onSelect}>
      <div className={styles.card} data-poster={!title.backdrop_path || undefined}>
        <Artwork
          src={title.backdrop_path || title.poster_path}
          fallback={<MissingPicture icon={isSeries ? 'series' : 'movie'} size={48} />}
        />
        <div className={styles.shade} />
        <MediaKindBadge isSeries={isSeries} />
        <RatingBadge vote={title.vote_average} />
        <div className={styles.texts}>
          <h2>{title.title}</h2>
          {title.overview && <p>{title.overview}</p>}
        </div>
      </div>
    </div>
  )
}

const MediaKindBadge = ({ isSeries }: { isSeries: boolean }) => (
  <span className={styles.kind}>{isSeries ? 'SERIE' : 'PELÍCULA'}</span>
)

/** Renders nothing for unrated titles. */
const RatingBadge = ({ vote }: { vote: string }) =>
  vote &&
  vote !== '0.0' && (
    <span className={styles.rating}>
      <i>⭐</i>
      {vote}
    </span>
  )

/**
 * The index is enough as a key, since dots have no identity beyond their position.
 */
const PageDots = ({ count, current }: { count: number; current: number }) => (
  <div className={styles.dots}>
    {Array.from({ length: count }, (_, i) => (
      <i key={i} data-current={i === current || undefined} />
    ))}
  </div>
)

interface ButtonProps {
  icon: IconName
  label: string
  onSelect: () => void
}

/**
 * The focus label is built from the icon, so buttons shown together need different icons to have
 * different labels.
 */
const FeaturedActionButton = ({ icon, label, onSelect }: ButtonProps) => (
  <FocusTarget label={`featured_${icon}`} className={styles.action} onSelect={onSelect}>
    <Icon name={icon} size={14} />
    {label}
  </FocusTarget>
)

/*
 * Shows the titles of a genre in a grid whose column count follows its measured width, with a
 * placeholder grid of the same shape for the time before they arrive. Titles are revealed in two
 * steps: the toggle shows those already loaded, and only then can a button appear that asks
 * GenreTitles for more. Items and loading flags stay in GenreTitles, while the row keeps just the
 * expanded flag. The grid's height animates when the number of shown titles changes.
 */
import { observer } from 'mobx-react-lite'
import { useLayoutEffect, useRef, useState } from 'react'
import { kindOfTmdbItem } from '../../../../core/discovery/tmdbItem'
import { openTitleDetails } from '../../../details/openTitleDetails'
import type { GenreTitles } from '../../../discovery/genres/GenreTitles'
import type { HomeTitle } from '../../../discovery/HomeLists'
import { useOwnCopy } from '../../../discovery/useIsOwned'
import { FocusTarget } from '../../../ui/focus'
import { hapticLight } from '../../../ui/haptics'
import { Icon } from '../../../ui/icons/Icon'
import { OwnedBadge } from '../../../ui/posters/badges'
import { MissingPicture } from '../../../ui/posters/missing'
import { Poster } from '../../../ui/posters/Poster'
import { PosterName } from '../../../ui/posters/PosterName'
import { ProgressRing } from '../../../ui/states/ProgressRing'
import { useWidth } from '../../../ui/useWidth'
import { bilingual } from '../../../window/language'
import { openGenreTitle } from '../openGenreTitle'
import styles from './PagedTitleRow.module.css'
import { ResultsHeader, ShowMoreToggle } from './ShowMoreToggle'

const fewest = 12

/**
 * The ratio is the width of a cell divided by its height. A width of 699 gives 3 columns, 700
 * gives 4, and 980 gives 5 with slightly wider cells.
 */
const shapeOf = (width: number) =>
  width >= 980 ? { columns: 5, ratio: 0.72 } : { columns: width >= 700 ? 4 : 3, ratio: 0.7 }

/**
 * The titles of a genre: about a dozen at first, all loaded ones when expanded, and up to two more pages on request.
 */
export const PagedTitleRow = observer(({ title, titles }: { title: string; titles: GenreTitles }) => {
  const [expanded, setExpanded] = useState(false)
  const grid = useRef<HTMLDivElement>(null)
  // The element is passed as a function because the ref is still null during the first render.
  const { columns, ratio } = shapeOf(useWidth(() => grid.current))
  // Rounds down to whole rows, so a collapsed grid has no gap at its end: 5 columns give 5 * 2 =
  // 10 titles, while 4 or 3 columns give 12.
  const initialCount = columns * Math.floor(fewest / columns)
  const { length } = titles.items
  const shown = expanded ? titles.items : titles.items.slice(0, initialCount)
  // The number shown changes on expanding, on collapsing and when a page arrives while expanded.
  // Going from 3 to 4 columns leaves it at 12 in a collapsed grid, so that starts no animation.
  useGentleHeight(grid, shown.length)
  return (
    <section>
      <ResultsHeader title={title} count={length} />
      <div
        ref={grid}
        className={styles.grid}
        style={{ gridTemplateColumns: `repeat(${columns}, minmax(0, 1fr))` }}
      >
        {shown.map((item, index) => (
          <div key={`${item.id}_${index}`} style={{ aspectRatio: ratio }}>
            <TmdbPosterCard title={item} />
          </div>
        ))}
      </div>
      {length > initialCount && (
        <ShowMoreToggle
          expanded={expanded}
          hiddenCount={length - initialCount}
          onSelect={() => setExpanded(!expanded)}
        />
      )}
      {expanded && titles.hasMore && <LoadMoreButton titles={titles} />}
    </section>
  )
})

/** Placeholders for titles that are still loading. */
export const ResultsLoadingGrid = ({ title }: { title: string }) => {
  const grid = useRef<HTMLDivElement>(null)
  // Uses the same shape as the real grid, so cells keep their size when the titles replace them.
  // Two full rows are drawn, for example 6 cells in 3 columns.
  const { columns, ratio } = shapeOf(useWidth(() => grid.current))
  return (
    <section aria-busy>
      <ResultsHeader title={title} />
      <div
        ref={grid}
        className={styles.grid}
        style={{ gridTemplateColumns: `repeat(${columns}, minmax(0, 1fr))` }}
      >
        {Array.from({ length: 2 * columns }, (_, i) => (
          <div key={i} className={styles.skeleton} style={{ aspectRatio: ratio }} />
        ))}
      </div>
    </section>
  )
}

/**
 * A title of the genre. If the user's list has a copy, the title has a badge and opens that copy. Without a metadata
 * key, all titles come from the user's list, and none has a badge.
 */
const TmdbPosterCard = observer(({ title }: { title: HomeTitle }) => {
  const copy = useOwnCopy(title)
  const open = () => {
    hapticLight()
    // A copy opens together with the numeric form of the title's id. Without a copy,
    // openGenreTitle chooses between the user's own item and the metadata service.
    void (copy ? openTitleDetails(copy, { tmdbId: Number(title.id) }) : openGenreTitle(title))
  }
  return (
    <div className={styles.card}>
      <Poster
        className={styles.poster}
        name={title.title}
        picture={title.poster_path}
        missing={<MissingPicture icon={kindOfTmdbItem(title)} size={36} />}
        topRight={copy && <OwnedBadge />}
        target={{ label: title.title, onSelect: open }}
      />
      <PosterName className={styles.title} onSelect={open}>
        {title.title}
      </PosterName>
    </div>
  )
})

/**
 * The ring takes the place of the button while a page loads, so a second request can't be started
 * from here.
 */
const LoadMoreButton = observer(({ titles }: { titles: GenreTitles }) => (
  <div className={styles.more}>
    {titles.isLoadingMore ? (
      <ProgressRing size={34} />
    ) : (
      <FocusTarget
        label="explore_load_more"
        className={styles.loadMore}
        onSelect={() => void titles.loadMore()}
      >
        <Icon name="add" size={18} />
        {bilingual('Ver más', 'Load more')}
      </FocusTarget>
    )}
  </div>
))

/** Animates the height of the element when its contents change. */
function useGentleHeight(element: { current: HTMLElement | null }, count: number) {
  // Zero means that no height has been measured yet, so the grid appears at its full height
  // without an animation.
  const last = useRef(0)
  // biome-ignore lint/correctness/useExhaustiveDependencies: the height only depends on the count
  useLayoutEffect(() => {
    const { current: box } = element
    if (!box) return
    // A layout effect runs after the DOM has changed but before the browser paints. The new height
    // can therefore be measured and the animation started from the old one without a visible jump.
    const height = box.offsetHeight
    if (last.current) {
      // The animation has no fill, so the element returns to its natural height at the end and can
      // still adapt to a new width.
      box.animate(
        { height: [`${last.current}px`, `${height}px`] },
        { duration: 260, easing: 'cubic-bezier(0.215, 0.61, 0.355, 1)' },
      )
    }
    last.current = height
  }, [count])
}

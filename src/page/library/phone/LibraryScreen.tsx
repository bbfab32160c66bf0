/*
 * Draws the film or series library on touch devices by giving `CatalogScreen` the functions for
 * tiles, rows, grid shape, side pane and sliding panel. These share one `CatalogScreenState` and
 * one `LibraryChoice`: a tap goes to the choice, and its `item` then decides what the panel or the
 * pane renders. Landscape tablets show the chosen title beside the list, while other layouts use
 * the panel, and only in the groups view. The caller provides the contents of both places.
 */
import { observer } from 'mobx-react-lite'
import { type ReactNode, useCallback, useEffect, useState } from 'react'
import { type StreamItem, streamItemKey } from '../../../core/catalog'
import type { FocusNode } from '../../ui/focus'
import type { TwoPaneMetrics } from '../../ui/frame'
import { CrossFade } from '../../ui/motion'
import { useAppObjects } from '../../window/AppObjects'
import { useDeviceLayout, usesLandscapeLayout, windowLayout } from '../../window/layout'
import { columnsOfWidth } from './CatalogItems'
import { CatalogScreen, useCatalogScreen } from './CatalogScreen'
import type { CatalogScreenState } from './CatalogScreenState'
import { NoChosenTitle } from './ChosenTitle'
import { LibraryChoice } from './LibraryChoice'
import { MovieGridTile, SeriesGridTile } from './LibraryPosterTile'
import styles from './LibraryScreen.module.css'
import { LibrarySearchBox } from './LibrarySearchBox'
import { LibraryTileEntrance } from './LibraryTileEntrance'
import { NoTitles } from './NoTitles'
import { SidePanelHint } from './SidePanel'
import { TitleRow } from './TitleRow'
import { hideRecentItem, toggleTileFavorite } from './tileActions'

export interface LibraryPartProps {
  /** The chosen film or series. */
  item: StreamItem
  screen: CatalogScreenState
  choice: LibraryChoice
}

interface Props {
  kind: 'movies' | 'series'
  /** Phones, and tablets in portrait: the panel that slides in when a title is chosen. */
  panel: (parts: LibraryPartProps) => ReactNode
  /**
   * Tablets in landscape: the contents of the pane next to the list. Returns two elements: first the chosen title, then
   * its details, which are shown below it.
   */
  besideList: (parts: LibraryPartProps) => ReactNode
  /** Tablets in landscape: texts shown next to the list until a title is chosen. */
  hints: { title: string; text?: string; below: string }
}

/** Films or series on phones and tablets. */
export const LibraryScreen = observer(({ kind, panel, besideList, hints }: Props) => {
  const app = useAppObjects()
  const screen = useCatalogScreen(kind)
  // Created by the state initialiser, so renders share one choice. It keeps the `app` and `screen`
  // of the first render.
  const [choice] = useState(() => new LibraryChoice(app, screen))
  // The value returned by `follow` becomes the effect's cleanup, so it has to be a function that
  // ends the following, or nothing.
  useEffect(() => choice.follow(), [choice])
  const layout = useDeviceLayout()
  const isWide = layout.width >= 760
  const inPane = usesLandscapeLayout(layout)
  // Phones in landscape show the panel on the right: below the list, it would leave the list no room.
  const isLow = windowLayout.height < 520

  // `inPane` has to be a dependency because it is copied into `containPoster`; without it, tiles
  // would keep their old fit after a rotation.
  const tile = useCallback(
    (item: StreamItem, index: number, node: FocusNode) => {
      const isRecent = screen.tab === 'recents'
      // Only this copy carries the text from `nameOf`. The callbacks below pass on the original
      // `item`, so favourites and history never see the display name.
      const common = {
        item: { ...item, name: screen.nameOf(item) },
        node,
        isFavorite: app.catalog.favorites.isFavorite(item),
        isSelected: choice.isChosen(item),
        onSelect: () => choice.tap(item, node),
        onOpenDetails: () => choice.openDetails(item),
        onLongPress: () =>
          void (isRecent ? hideRecentItem(screen.recents, item) : toggleTileFavorite(app.catalog, item)),
        containPoster: inPane,
      }
      // Films show how much was watched, series only whether watching has begun. The index
      // staggers the entrance: tile 5 waits 60 ms, tile 12 would wait 144 ms but is capped at 140,
      // and from tile 24 on there is no animation.
      return (
        <LibraryTileEntrance index={index}>
          {kind === 'movies' ? (
            <MovieGridTile {...common} progress={screen.recents.watchedPartOf(item)} />
          ) : (
            <SeriesGridTile {...common} isWatching={screen.recents.isWatching(item)} />
          )}
        </LibraryTileEntrance>
      )
    },
    [app, screen, choice, kind, inPane],
  )
  // Rows differ from tiles in that holding one opens the title's page instead of changing
  // favourites or recents.
  const row = useCallback(
    (item: StreamItem, _index: number, node: FocusNode) => (
      <TitleRow
        item={{ ...item, name: screen.nameOf(item) }}
        node={node}
        isChosen={choice.isChosen(item)}
        onSelect={() => choice.tap(item, node)}
        onHold={() => choice.openDetails(item)}
      />
    ),
    [screen, choice],
  )
  // `width` is the room for the grid, whereas `isWide` depends on the whole layout. In a narrow
  // layout, a width of 400 leaves 400 - 2 * 10 = 380 for the columns, each based on a widest size
  // of 172 with gaps of 8.
  const gridShape = (width: number, pane?: TwoPaneMetrics) => {
    if (pane) return { columns: pane.compact ? 3 : 4, aspectRatio: 0.8 }
    const [widest, gap, padding] = isWide ? [152, 10, 18] : [172, 8, 10]
    return { columns: columnsOfWidth(width - 2 * padding, widest, gap), aspectRatio: 0.72, gap, padding }
  }

  // Undefined in the pane layout even if a title is chosen. Back depends on it too: it closes an
  // open panel first, and clears the search only when there is no panel.
  const panelItem = screen.view === 'groups' && !inPane ? choice.item : undefined
  const clearSearch = () => screen.runLibrarySearch('')
  return (
    <CatalogScreen
      screen={screen}
      tile={tile}
      row={row}
      rowHeight={60}
      gridShape={gridShape}
      emptyState={<NoTitles screen={screen} />}
      besideList={() => (
        <div className={styles.size}>
          <div className={styles.pane}>
            <EachTitle item={choice.item}>
              <div className={styles.parts}>
                {choice.item ? (
                  besideList({ item: choice.item, screen, choice })
                ) : (
                  <>
                    <NoChosenTitle {...hints} icon={kind === 'movies' ? 'movie' : 'series'} />
                    <SidePanelHint text={hints.below} />
                  </>
                )}
              </div>
            </EachTitle>
            <LibrarySearchBox screen={screen} />
          </div>
        </div>
      )}
      chosenPanel={
        panelItem && <EachTitle item={panelItem}>{panel({ item: panelItem, screen, choice })}</EachTitle>
      }
      onBack={panelItem ? choice.close : screen.libraryQuery ? clearSearch : undefined}
      chosenPanelPlace={isLow ? { edge: 'right', size: 340 } : { edge: 'bottom', size: 170 }}
    />
  )
})

/** Renders each title separately, so that the previous one keeps its contents while it fades out. */
const EachTitle = ({ item, children }: { item: StreamItem | undefined; children: ReactNode }) => (
  <CrossFade id={item && streamItemKey(item)} ms={220} className={styles.titles}>
    {children}
  </CrossFade>
)

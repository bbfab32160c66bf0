import { observer } from 'mobx-react-lite'
import { type ComponentType, useCallback, useLayoutEffect, useMemo, useRef } from 'react'
import type { StreamItem } from '../../../core/catalog'
import { shownName } from '../../../core/titles/shownTitle'
import { openPlaylistManager } from '../../sources/manager/openPlaylistManager'
import { confirmRemoveFromContinueWatching } from '../../ui/dialogs/confirmRemoveFromContinueWatching'
import { type FocusNode, FocusScope, onKeys } from '../../ui/focus'
import { VirtualGrid } from '../../ui/lists'
import { CatalogSkeletonGrid } from '../../ui/states/CatalogSkeletonGrid'
import { StateMessage } from '../../ui/states/StateMessage'
import type { TvChannelTileProps } from '../../ui/tiles/TvChannelTile'
import type { TvPosterTileProps } from '../../ui/tiles/TvPosterTile'
import { useCatalog } from '../../window/AppObjects'
import type { TvLibraryFocus } from './TvLibraryFocus'
import styles from './TvLibraryGrid.module.css'
import type { TvLibraryState } from './TvLibraryState'

export interface TvGridProps {
  /** `TvChannelTile`, `TvMovieTile` or `TvSeriesTile`. */
  Tile: ComponentType<TvChannelTileProps & TvPosterTileProps>
  /** Width of a tile divided by its height. */
  aspectRatio: number
  /** Called for OK. This function and `onMenu` must be stable: a new one re-renders all tiles. */
  onSelect: (item: StreamItem) => void
  onMenu: (item: StreamItem) => void
}

interface Props extends TvGridProps {
  screen: TvLibraryState
  focus: TvLibraryFocus
  columns: number
  tileWidth: number
}

const gap = 8
const padding = { left: 10, top: 6, right: 10, bottom: 16 }

export const tileWidthOf = (gridWidth: number, columns: number) =>
  Math.floor((gridWidth - padding.left - padding.right - gap * (columns - 1)) / columns)

const stay = () => {}

export const TvLibraryGrid = observer(
  ({ screen, focus, columns, tileWidth, Tile, aspectRatio, ...on }: Props) => {
    const { favorites } = useCatalog()
    const { onSelect, onMenu } = on
    const tile = useCallback(
      (item: StreamItem, index: number, node: FocusNode) => {
        const lastWatched = screen.marks.lastWatchedOf(item)
        const progress = screen.marks.progressOf(item)
        return (
          <Tile
            item={{ ...item, name: screen.nameOf(item) }}
            node={node}
            width={tileWidth}
            isFavorite={favorites.isFavorite(item)}
            lastWatched={lastWatched}
            hasLastWatched={lastWatched !== undefined}
            progress={progress?.watchedFraction}
            remainingSeconds={progress?.remainingSeconds}
            onFocused={() => screen.focusCell(index)}
            onSelect={() => {
              screen.selectCell(index)
              onSelect(item)
            }}
            onMenu={() => onMenu(item)}
            onLongPressDefault={() => void favorites.toggleFavorite(item)}
            onLongPress={screen.showsRecents ? () => void removeFromRecents(screen, focus, item) : undefined}
          />
        )
      },
      [Tile, tileWidth, favorites, screen, focus, onSelect, onMenu],
    )
    const leaveTo = (leave: () => void) => () => {
      screen.endRun()
      leave()
    }
    const leaveLeft = leaveTo(() => focus.focusGroupsPanel())
    const list = useListKey(screen.subject, () => focus.grid.element?.scrollTop === 0)
    // biome-ignore lint/correctness/useExhaustiveDependencies: once for each list
    const place = useMemo(screen.beginGrid, [list])

    const isEmpty = screen.items.length === 0
    useLayoutEffect(() => {
      if (isEmpty && focus.zone === 'grid' && document.activeElement === document.body)
        focus.focusModeToolbar()
    }, [isEmpty, focus])

    if (isEmpty) {
      return screen.isSettled && !screen.section.isImporting ? (
        <FocusScope
          label="tv_empty"
          open
          className={styles.empty}
          onKey={onKeys({
            up: focus.focusModeToolbar,
            left: focus.focusModeToolbar,
            escape: focus.focusModeToolbar,
            right: focus.focusPanel,
          })}
        >
          <NothingHere screen={screen} focus={focus} />
        </FocusScope>
      ) : (
        <div className={styles.skeleton}>
          <CatalogSkeletonGrid columns={columns} childAspectRatio={aspectRatio} padding={padding} />
        </div>
      )
    }
    return (
      <VirtualGrid
        key={list}
        items={screen.items}
        columns={columns}
        aspectRatio={aspectRatio}
        gap={gap}
        padding={padding}
        scope={focus.grid}
        nodes={focus.cells}
        place={place}
        repeats={screen.kind === 'live' && 'inside'}
        edges={{
          left: leaveLeft,
          right: leaveTo(focus.focusPanel),
          up: leaveTo(focus.focusModeToolbar),
          down: stay,
        }}
        onKey={onKeys({ escape: leaveLeft })}
        onNearEnd={() => void (screen.showsRecents || screen.section.loadMore())}
        className={styles.grid}
      >
        {tile}
      </VirtualGrid>
    )
  },
)

/**
 * React key of the grid. Changes with the content, so that a new grid starts at the top; but a grid that is already
 * scrolled to the top is reused, which is faster.
 */
function useListKey(subject: string, isAtTop: () => boolean): number {
  const list = useRef({ subject, key: 0 })
  if (list.current.subject !== subject) {
    list.current = { subject, key: list.current.key + (isAtTop() ? 0 : 1) }
  }
  return list.current.key
}

async function removeFromRecents(screen: TvLibraryState, focus: TvLibraryFocus, item: StreamItem) {
  if (!(await confirmRemoveFromContinueWatching({ name: shownName(item) }))) return
  await screen.removeFromRecents(item)
  focus.focusGrid()
}

const NothingHere = observer(({ screen, focus }: Pick<Props, 'screen' | 'focus'>) => {
  const { section, traits, panel, kind } = screen
  const { overview } = useCatalog()
  if (section.hasFailed && !screen.showsRecents) {
    const { retry } = section
    return (
      <StateMessage
        error
        icon="error"
        title={traits.failed}
        action={{ label: 'Reintentar', icon: 'refresh', onSelect: retry, node: focus.emptyAction }}
      />
    )
  }
  if (screen.isSearching)
    return <StateMessage icon="searchEmpty" title={`Sin resultados para «${screen.search.trim()}»`} />
  if (panel === 'recents') return <StateMessage icon="recents" title={traits.empty.recents} />
  if (panel === 'favorites') return <StateMessage icon="notFavorite" title={traits.empty.favorites} />
  const icon = kind === 'live' ? 'live' : kind === 'movies' ? 'movie' : 'series'
  if (overview.of(kind).count > 0) return <StateMessage icon={icon} title={traits.empty.group} />
  const add = () => void openPlaylistManager()
  return (
    <StateMessage
      icon={icon}
      {...traits.none}
      action={{ label: 'Añadir lista', icon: 'add', onSelect: add, node: focus.emptyAction }}
    />
  )
})

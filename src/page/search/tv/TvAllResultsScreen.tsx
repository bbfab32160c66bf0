/*
 * Shows a grid of results in which a single focus node receives the keys and `chosen` marks the
 * tile under the cursor. Arrow keys go through `nextResult` to a new index, which highlights the
 * tile and scrolls to it. OK and clicks both lead to `open`. Leaving is possible with the back
 * button or with Up from the first row.
 */
import { useEffect, useMemo, useRef, useState } from 'react'
import type { StreamItem } from '../../../core/catalog'
import { namesApart } from '../../../core/titles/shownTitle'
import { FocusNode, FocusTarget, type KeyHandler, onKeys } from '../../ui/focus'
import { TvSafeArea } from '../../ui/frame'
import { Icon } from '../../ui/icons/Icon'
import { animateScrollTo } from '../../ui/motion'
import { useAppObjects } from '../../window/AppObjects'
import { kindIcon } from '../kindIcon'
import { openSearchResult } from './openSearchResult'
import { TvSearchResultTile } from './resultCards'
import styles from './TvAllResultsScreen.module.css'

/**
 * The arithmetic of the arrow keys relies on the grid showing this many tiles per row.
 */
const columns = 6

/** Index of the result that an arrow key leads to; undefined if the key leads up and out of the grid. */
function nextResult(
  from: number,
  count: number,
  direction: 'up' | 'down' | 'left' | 'right',
): number | undefined {
  // Left and right stop at the edges of a row and do not wrap: with 6 columns, index 5 stays at 5
  // on right.
  const column = from % columns
  switch (direction) {
    case 'left':
      return column > 0 ? from - 1 : from
    case 'right':
      return column < columns - 1 ? Math.min(from + 1, count - 1) : from
    case 'down':
      // Goes down if the next row has a tile at all, if need be to its last one. With 14 results,
      // 9 leads to 13, because 15 does not exist; 12 stays, because no row starts at 18.
      return from - column + columns < count ? Math.min(from + columns, count - 1) : from
    case 'up':
      // From 10 the way leads to 4. From 0 to 5 there is no row above, which the caller treats as
      // leaving the grid.
      return from < columns ? undefined : from - columns
  }
}

interface Props {
  title: string
  /**
   * Needs at least one item, since the scrolling effect reads the tile at `chosen` on the first
   * run.
   */
  items: readonly StreamItem[]
  close: () => void
}

/** All results in one group. The screen draws its own cursor. */
export const TvAllResultsScreen = ({ title, items, close }: Props) => {
  const app = useAppObjects()
  const [node] = useState(() => new FocusNode('tv_all_results_screen'))
  const [chosen, setChosen] = useState(0)
  const grid = useRef<HTMLDivElement>(null)
  const nameOf = useMemo(() => namesApart(items), [items])
  // Takes the focus once mounted, so the keys arrive here without a click.
  useEffect(() => node.focus(), [node])
  useEffect(() => {
    // Children of the grid are looked up by index, so it may contain nothing but the tiles, in the
    // order of `items`.
    const tile = grid.current!.children[chosen] as HTMLElement
    animateScrollTo(grid.current!, { top: tile.offsetTop })
  }, [chosen])

  const open = (index: number) => {
    // A click moves the cursor as well, so it stands on the opened result when the viewer comes
    // back.
    setChosen(index)
    void openSearchResult(app, items[index]!)
  }
  const onKey: KeyHandler = press => {
    // Returns a handler for one direction, which works with the cursor of the current render.
    const move = (direction: 'up' | 'down' | 'left' | 'right') => () => {
      const next = nextResult(chosen, items.length, direction)
      if (next !== undefined) setChosen(next)
      // In the first row, only a new press of Up closes the screen. Holding the key stops there.
      else if (press.phase === 'down') close()
    }
    const moves = { up: move('up'), down: move('down'), left: move('left'), right: move('right') }
    // Repeats let a held arrow key run through the grid.
    return onKeys(moves, { repeats: true })(press)
  }
  return (
    <TvSafeArea>
      <FocusTarget
        node={node}
        className={styles.screen}
        selectKeys={({ key }) => key === 'ok'}
        onSelect={() => open(chosen)}
        onKey={onKey}
      >
        <header className={styles.header}>
          <div
            role="button"
            aria-label="Volver"
            className={styles.back}
            onClick={event => {
              // Otherwise the click would go on to the surrounding focus target, whose `onSelect`
              // opens the chosen result.
              event.stopPropagation()
              close()
            }}
          >
            <Icon name="back" size={20} />
          </div>
          <h1>{title}</h1>
          <span>{items.length} resultados</span>
        </header>
        <div ref={grid} className={styles.grid} onClick={event => event.stopPropagation()}>
          {items.map((item, index) => (
            <TvSearchResultTile
              key={index}
              title={nameOf(item)}
              picture={item.logo}
              isLogo={item.type === 'live'}
              icon={kindIcon(item.type)}
              focused={index === chosen}
              onSelect={() => open(index)}
            />
          ))}
        </div>
      </FocusTarget>
    </TvSafeArea>
  )
}

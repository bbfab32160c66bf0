/*
 * Renders virtual lists and grids for tests of scrolling and focus: a very long grid between two
 * buttons, two long lists that pass the focus to each other, and a short grid over its
 * placeholder. The items are numbered strings from `names`. At the edges of the first two pages,
 * handlers either focus a neighbour or write to the log.
 */
import { useState } from 'react'
import { FocusNode, FocusNodePool, FocusTarget, onKeys } from '../../src/page/ui/focus'
import { VirtualGrid, VirtualList } from '../../src/page/ui/lists'
import { openPage } from '../../src/page/ui/routes'
import { CatalogSkeletonGrid } from '../../src/page/ui/states/CatalogSkeletonGrid'
import { log } from './log'

/**
 * The number in the text is the item's index, so a test can tell the position from the label: 3
 * gives `item 0`, `item 1` and `item 2`.
 */
const names = (count: number) => Array.from({ length: count }, (_, i) => `item ${i}`)

/** A grid as long as a whole catalog, with a button on its left and one below. */
export function LongGrid() {
  // Passed as a function so that the 100,000 strings are built once and not again on each render.
  const [items, setItems] = useState(() => names(100_000))
  // Shared with the grid, so that `nodeAt(0)` is the first cell both for the side button and for
  // `focusItem`.
  const [nodes] = useState(() => new FocusNodePool('cell'))
  const [side] = useState(() => new FocusNode('side'))
  // `openAbove` drops the promise of `openPage`; if it were returned, a test calling this function
  // would wait for the page to close. `setCount` builds a new list that starts at 0 again, so 5
  // leaves `item 0` to `item 4`.
  Object.assign(window, {
    focusItem: (index: number) => nodes.nodeAt(index).focus(),
    openAbove: () => void openPage(() => <FocusTarget label="above" />),
    setCount: (count: number) => setItems(names(count)),
  })
  // The side button gets the 100 px column and the grid the rest; the 20 px row below spans both
  // columns.
  return (
    <div style={{ display: 'grid', grid: '1fr 20px / 100px 1fr', height: '100%' }}>
      <FocusTarget node={side} onKey={onKeys({ right: () => nodes.nodeAt(0).focus() })} />
      <VirtualGrid
        items={items}
        columns={5}
        aspectRatio={1.06}
        nodes={nodes}
        edges={{ left: () => side.focus(), up: () => log('up'), right: () => log('right') }}
        onNearEnd={() => log('near end')}
      >
        {(item, _index, node) => (
          <FocusTarget node={node} style={{ background: '#222', borderRadius: 9 }} onSelect={() => log(item)}>
            {item}
          </FocusTarget>
        )}
      </VirtualGrid>
      <FocusTarget label="below" style={{ gridColumn: '1 / -1' }} />
    </div>
  )
}

/** A vertical list, whose rows have two different heights, above a horizontal one. */
export function Rows() {
  const [items] = useState(() => names(5000))
  // Each of these two nodes is the scope of one list and the goal of the other's edge: Right from
  // the rows focuses the cards, and Up from the cards focuses the rows.
  const [rows] = useState(() => new FocusNode('rows'))
  const [cards] = useState(() => new FocusNode('cards'))
  // Row 0 and every tenth row after it have size 34, the others 46. Ten rows therefore take 34 + 9
  // × 46 = 448, which is where row 10 starts, as there is no gap.
  return (
    <div style={{ display: 'grid', gridTemplateRows: '1fr 120px', height: '100%' }}>
      <VirtualList
        items={items}
        itemSize={index => (index % 10 ? 46 : 34)}
        gap={0}
        label="row"
        scope={rows}
        edges={{ right: () => cards.focus() }}
      >
        {(item, _index, node) => <FocusTarget node={node}>{item}</FocusTarget>}
      </VirtualList>
      <VirtualList
        items={items}
        itemSize={150}
        horizontal
        label="card"
        scope={cards}
        edges={{ up: () => rows.focus() }}
      >
        {(item, _index, node) => <FocusTarget node={node}>{item}</FocusTarget>}
      </VirtualList>
    </div>
  )
}

/** A grid on top of its loading placeholder. */
export function Cells() {
  const [items] = useState(() => names(20))
  // Spread into both the placeholder and the grid, so their columns and padding can't differ. The
  // ratio 2 / 3 is passed to each separately and has to be changed in both places.
  const shape = { columns: 5, padding: { left: 10, top: 4, right: 14, bottom: 16 } }
  return (
    <div style={{ display: 'grid', height: '100%' }}>
      <div style={{ gridArea: '1 / 1', minHeight: 0 }}>
        <CatalogSkeletonGrid {...shape} childAspectRatio={2 / 3} />
      </div>
      <VirtualGrid {...shape} items={items} aspectRatio={2 / 3} style={{ gridArea: '1 / 1' }}>
        {(item, _index, node) => <FocusTarget node={node}>{item}</FocusTarget>}
      </VirtualGrid>
    </div>
  )
}

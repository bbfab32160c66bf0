import { useState } from 'react'
import { FocusNode, FocusNodePool, FocusTarget, onKeys } from '../../src/page/ui/focus'
import { VirtualGrid, VirtualList } from '../../src/page/ui/lists'

const log: string[] = []
Object.assign(window, { log })

const count = Number(new URLSearchParams(location.search).get('count') ?? 100_000)

/** A grid as long as a whole catalogue; OK on an item jumps far down, Menu removes the last third. */
export function LongGrid() {
  const [items, setItems] = useState(() => Array.from({ length: count }, (_, i) => `item ${i}`))
  const [nodes] = useState(() => new FocusNodePool('cell'))
  const [side] = useState(() => new FocusNode('side'))
  Object.assign(window, { focusItem: (index: number) => nodes.nodeAt(index).focus(), setItems })
  return (
    <div style={{ display: 'grid', gridTemplateColumns: '100px 1fr', height: '100%' }}>
      <FocusTarget node={side} onKey={onKeys({ right: () => nodes.nodeAt(0).focus() })}>
        side
      </FocusTarget>
      <VirtualGrid
        items={items}
        columns={5}
        aspectRatio={1.06}
        nodes={nodes}
        edges={{ left: () => side.focus(), right: () => log.push('right') }}
        onNearEnd={() => log.push('near end')}
      >
        {(item, _index, node) => (
          <FocusTarget
            node={node}
            style={{ background: '#222', borderRadius: 9 }}
            onSelect={() => nodes.nodeAt(57_003).focus()}
          >
            {item}
          </FocusTarget>
        )}
      </VirtualGrid>
    </div>
  )
}

/** Rows of two heights above a row that runs sideways. */
export function Rows() {
  const items = Array.from({ length: count }, (_, i) => `row ${i}`)
  return (
    <div style={{ display: 'grid', gridTemplateRows: '1fr 120px', height: '100%' }}>
      <VirtualList items={items} itemSize={index => (index % 10 ? 46 : 34)} gap={0} label="rows">
        {(item, _index, node) => <FocusTarget node={node}>{item}</FocusTarget>}
      </VirtualList>
      <VirtualList items={items} itemSize={150} horizontal label="cards">
        {(item, _index, node) => <FocusTarget node={node}>{item}</FocusTarget>}
      </VirtualList>
    </div>
  )
}

import { useEffect, useState } from 'react'
import { FocusNodePool, focusAfterFrame } from '../../../ui/focus'
import { VirtualList } from '../../../ui/lists'
import styles from './panels.module.css'
import { type PanelChoice, TvPanelRow } from './TvPanelRow'

interface Props {
  choices: readonly PanelChoice[]
  /** The rows' focus labels are `prefix_0`, `prefix_1` … */
  prefix: string
  /** Index of the row that gets the focus when the rows appear. */
  first?: number
  nodes?: FocusNodePool
  onUp?: () => void
}

const lettersInLine = 40

/** The rows of a side panel. Only the visible ones are rendered. */
export const PanelRows = ({ choices, prefix, first, nodes: given, onUp }: Props) => {
  const [own] = useState(() => new FocusNodePool(prefix))
  const nodes = given ?? own
  // biome-ignore lint/correctness/useExhaustiveDependencies: only when they appear
  useEffect(() => {
    if (first !== undefined && choices.length > 0) focusAfterFrame(nodes.nodeAt(first))
  }, [])
  return (
    <VirtualList
      items={choices}
      itemSize={index => (choices[index]!.label.length > lettersInLine ? 62 : 46)}
      gap={0}
      padding={{ top: 0, right: 0, bottom: 24, left: 0 }}
      nodes={nodes}
      edges={{ up: onUp }}
      className={styles.rows}
    >
      {(choice, _index, node) => (
        <TvPanelRow {...choice} node={node} isLong={choice.label.length > lettersInLine} />
      )}
    </VirtualList>
  )
}

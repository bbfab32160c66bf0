import { observer } from 'mobx-react-lite'
import { useEffect, useRef, useState } from 'react'
import type { GroupPatterns } from '../../../core/groups/prefixFilter'
import { FocusNode, type FocusNodePool, FocusScope } from '../../ui/focus'
import { VirtualList } from '../../ui/lists'
import { animateScrollTo } from '../../ui/motion'
import { ActiveGroupFiltersRow } from './ActiveGroupFiltersRow'
import { GroupListRow } from './GroupListRow'
import { GroupSearchField } from './GroupSearchField'
import { GroupRowPace, groupRowScrollGoal, rowExtent } from './groupRows'
import { PendingGroupSelection } from './PendingGroupSelection'
import styles from './TvGroupPanel.module.css'

export interface GroupPanelNodes {
  /** The whole panel. */
  readonly groups: FocusNode
  readonly groupSearch: FocusNode
  readonly groupRows: FocusNodePool
}

interface Props {
  nodes: GroupPanelNodes
  /** The groups to show, after search and filter. */
  names: readonly string[]
  current: string
  isFavorite: (name: string) => boolean
  search: string
  patterns: GroupPatterns
  onSearch: (text: string) => void
  /** Called for OK. */
  onActivate: (name: string, index: number) => void
  /**
   * Called to show the items of a group that the user has moved to: after a short delay, or earlier if the focus leaves
   * the panel.
   */
  onHighlight: (name: string, index: number) => void
  /** Called when OK is held, and for a click on the star. */
  onToggleFavorite: (name: string) => void
  /** Called when Left is held. */
  onFilterFrom: (name: string) => void
  onMenu: (name: string) => void
  onEditFilters: () => void
  onClearFilters: () => void
  /** Called when the focus leaves the panel at the top or on the left. */
  onLeave: () => void
  onLeaveRight: () => void
}

/** The groups at the left edge of a TV screen. The panel handles navigation, its callbacks everything else. */
export const TvGroupPanel = observer((props: Props) => {
  const { nodes, names, current, search, patterns } = props
  const [filterRow] = useState(() => new FocusNode('tv_group_filter_chip'))
  const [list] = useState(() => new FocusNode('tv_group_list'))
  const [pace] = useState(() => new GroupRowPace())
  const highlight = useRef(props.onHighlight)
  highlight.current = props.onHighlight
  const [pending] = useState(() => new PendingGroupSelection((name, index) => highlight.current(name, index)))
  useEffect(() => () => pending.cancel(), [pending])

  const isFiltered = patterns.include.length > 0 || patterns.exclude.length > 0
  const currentIndex = names.indexOf(current)
  useEffect(() => {
    const { element } = list
    if (!element || currentIndex < 0 || nodes.groups.containsFocus) return
    const goal = groupRowScrollGoal(currentIndex, element.scrollTop, element.clientHeight)
    if (goal !== undefined) element.scrollTop = goal
  }, [list, nodes, currentIndex])

  const focused = useRef({ row: 0, isChosen: false })
  const choose = (row: number) => {
    focused.current = { row, isChosen: true }
    pending.schedule(names[row]!, row)
  }
  // If the selected row now has another group, for example because a favourite was removed, selects that group.
  // biome-ignore lint/correctness/useExhaustiveDependencies: only other groups matter
  useEffect(() => {
    const { row, isChosen } = focused.current
    if (isChosen && names[row] && list.containsFocus) choose(row)
  }, [names])

  /**
   * Focuses a row and selects its group after a delay. Used only for moves inside the panel: entering it selects
   * nothing.
   */
  const focusRow = (index: number, ms: number) => {
    const { element } = list
    nodes.groupRows.nodeAt(index).focus()
    choose(index)
    const goal = groupRowScrollGoal(index, element!.scrollTop, element!.clientHeight)
    if (goal !== undefined) animateScrollTo(element!, { top: goal }, { ms })
  }
  const focusFirstRow = () => {
    if (names.length > 0) focusRow(0, 0)
  }
  /**
   * Selects a pending group immediately when the focus leaves the panel. After the usual delay, the selection could
   * replace the user's next choice.
   */
  const leaveTo = (leave: () => void) => () => {
    pending.commit()
    leave()
  }
  const leave = leaveTo(props.onLeave)
  const leaveRight = leaveTo(props.onLeaveRight)
  const move = (from: number, direction: 1 | -1, repeated: boolean) => {
    const step = pace.stepFor(repeated)
    if (step === 0) return
    pending.fast = pace.isFast
    const to = Math.max(0, Math.min(from + direction * step, names.length - 1))
    if (to !== from) focusRow(to, pace.isLeaping ? 0 : 100)
    else if (from === 0 && direction < 0 && !repeated) (isFiltered ? filterRow : nodes.groupSearch).focus()
  }

  return (
    <FocusScope node={nodes.groups} className={styles.panel}>
      <GroupSearchField
        node={nodes.groupSearch}
        value={search}
        onChange={props.onSearch}
        onLeave={leave}
        onDown={() => (isFiltered ? filterRow.focus() : focusFirstRow())}
        onRight={leaveRight}
      />
      {isFiltered && (
        <ActiveGroupFiltersRow
          node={filterRow}
          patterns={patterns}
          onSelect={props.onEditFilters}
          onClear={props.onClearFilters}
          onUp={() => nodes.groupSearch.focus()}
          onDown={focusFirstRow}
          onRight={leaveRight}
        />
      )}
      <div className={styles.divider} />
      {names.length === 0 ? (
        <p className={styles.nothing}>Sin resultados</p>
      ) : (
        <VirtualList
          key={search}
          items={names}
          itemSize={rowExtent}
          gap={0}
          padding={{ left: 0, top: 0, right: 0, bottom: 16 }}
          scope={list}
          nodes={nodes.groupRows}
          className={styles.list}
        >
          {(name, index, node) => (
            <GroupListRow
              groupName={name}
              node={node}
              isCurrent={current === name}
              isFavoriteGroup={props.isFavorite(name)}
              onFocused={() => {
                focused.current = { row: index, isChosen: name === current }
              }}
              onSelect={() => {
                pending.cancel()
                props.onActivate(name, index)
              }}
              onLongPress={() => props.onToggleFavorite(name)}
              onLeft={leave}
              onLeftLongPress={() => props.onFilterFrom(name)}
              onRight={leaveRight}
              onUp={repeated => move(index, -1, repeated)}
              onDown={repeated => move(index, 1, repeated)}
              onMenu={() => props.onMenu(name)}
            />
          )}
        </VirtualList>
      )}
    </FocusScope>
  )
})

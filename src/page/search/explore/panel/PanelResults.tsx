/*
 * Turns one search answer into three foldable columns of groups and rows. Which columns are folded
 * is kept in `explore` and outlives a search, while the open groups are local state of each column
 * and start afresh with each new result object. A column groups its items once, when it mounts, so
 * a new answer reaches it only through the changing key around the columns. Selecting a row opens
 * the item, and channels take the whole list of found channels with them for zapping.
 */
import { observer } from 'mobx-react-lite'
import { useMemo, useState } from 'react'
import { type StreamItem, streamItemKey } from '../../../../core/catalog'
import { namesApart } from '../../../../core/titles/shownTitle'
import type { AiSearchResult } from '../../../../device/api'
import { openCatalogItem } from '../../../discovery/openCatalogItem'
import type { ChannelZapList } from '../../../player/startPlayback'
import { FocusTarget } from '../../../ui/focus'
import { Icon } from '../../../ui/icons/Icon'
import { StateMessage } from '../../../ui/states/StateMessage'
import { useAppObjects } from '../../../window/AppObjects'
import { groupResults, type ResultGroup } from '../../groupResults'
import { kindIcon } from '../../kindIcon'
import type { ExploreState, ResultKind } from '../ExploreState'
import { ResultsHeading } from '../ResultsHeading'
import styles from './PanelResults.module.css'

/**
 * Typed as a record over `ResultKind`, so a new kind fails the type check until it has a title
 * here.
 */
const titles: Record<ResultKind, string> = { live: 'Directo', movies: 'Películas', series: 'Series' }
/**
 * Order of the columns. A new kind has to be added by hand, since the type check accepts an array
 * that lacks one.
 */
const kinds: ResultKind[] = ['live', 'movies', 'series']

/** Search results in three columns: channels, films and series. Each column is divided into groups. */
export const PanelResults = observer(
  ({ explore, result }: { explore: ExploreState; result: AiSearchResult }) => {
    // Folding is read from `explore` and not kept in the columns, because the columns are thrown
    // away with each new result.
    const { query, foldedColumns, toggleColumn } = explore
    // Holds the channels of all groups in the order of the result, so zapping is not confined to
    // the group that was open. A query of nothing but spaces trims to an empty string and gets the
    // fallback label.
    const zapList = { label: query.trim() || 'RESULTADOS', channels: result.live }
    // One hit of one kind is enough to draw all three columns. With two films and nothing else,
    // the other two show a count of 0 and no groups.
    const hasFound = kinds.some(kind => result[kind].length > 0)
    return (
      <div className={styles.results}>
        <ResultsHeading explore={explore} />
        {hasFound ? (
          // The key resets the columns for each search, so that the best groups start open.
          <div className={styles.columns} key={resultNumber(result)}>
            {kinds.map(kind => (
              <ResultColumn
                key={kind}
                kind={kind}
                items={result[kind]}
                expanded={!foldedColumns.has(kind)}
                onToggle={() => toggleColumn(kind)}
                zapList={kind === 'live' ? zapList : undefined}
              />
            ))}
          </div>
        ) : (
          <StateMessage icon="searchEmpty" title="Sin resultados para esta búsqueda." />
        )}
      </div>
    )
  },
)

/**
 * Weak keys let old results be garbage collected although they once got a number.
 */
const numbers = new WeakMap<AiSearchResult, number>()
/**
 * The number given out last, shared by all panels. The first result gets 1.
 */
let lastNumber = 0

/**
 * Gives a result object the same number on each render, so React keeps the columns. Another object
 * gets the next number, even with equal content, and so the columns are built anew.
 */
function resultNumber(result: AiSearchResult): number {
  if (!numbers.has(result)) numbers.set(result, ++lastNumber)
  return numbers.get(result)!
}

interface ColumnProps {
  kind: ResultKind
  items: readonly StreamItem[]
  expanded: boolean
  onToggle: () => void
  /** The channels to zap through after opening one here. */
  zapList: ChannelZapList | undefined
}

/**
 * The open groups live here and not in the part that folding removes, so they are still open when
 * the column is unfolded again.
 */
const ResultColumn = ({ kind, items, expanded, onToggle, zapList }: ColumnProps) => {
  // Grouped once per mount, not per change of `items`. The open groups are remembered as objects,
  // so grouping again would create new ones that match none of the remembered ones.
  const [groups] = useState(() => groupResults(items))
  // Built from the whole column and not per group, so the names take account of items in other
  // groups too.
  const nameOf = useMemo(() => namesApart(items, { withVersions: true }), [items])
  // Opens the first group, which holds the best result. Without any groups the slice is empty, and
  // so is the set.
  const [openGroups, setOpenGroups] = useState<ReadonlySet<ResultGroup>>(new Set(groups.slice(0, 1)))
  const toggle = (group: ResultGroup) => {
    // React compares state by identity, so the change is made in a copy. Changing the current set
    // would cause no render.
    const open = new Set(openGroups)
    // `delete` returns true if the group was open, and then it is now closed. Otherwise it gets
    // opened.
    if (!open.delete(group)) open.add(group)
    setOpenGroups(open)
  }
  return (
    <section className={styles.column} data-kind={kind}>
      <FocusTarget
        label={`results_${kind}`}
        className={styles.columnHeader}
        aria-expanded={expanded}
        onSelect={onToggle}
      >
        <i />
        <b>{titles[kind]}</b>
        <small>{items.length}</small>
        <Icon name={expanded ? 'arrowUp' : 'arrowDown'} size={18} />
      </FocusTarget>
      {expanded && (
        <div className={styles.groups}>
          {groups.map(group => (
            <div key={group.name}>
              <ResultGroupHeader
                group={group}
                expanded={openGroups.has(group)}
                onSelect={() => toggle(group)}
              />
              {openGroups.has(group) &&
                group.items.map(item => (
                  <ResultRow key={streamItemKey(item)} item={item} name={nameOf(item)} zapList={zapList} />
                ))}
            </div>
          ))}
        </div>
      )}
    </section>
  )
}

interface GroupProps {
  group: ResultGroup
  expanded: boolean
  onSelect: () => void
}

const ResultGroupHeader = ({ group: { name, items }, expanded, onSelect }: GroupProps) => (
  <FocusTarget
    label={`group_${name}`}
    className={styles.groupHeader}
    aria-expanded={expanded}
    onSelect={onSelect}
  >
    <span>{name}</span>
    <small>{items.length}</small>
    <Icon name={expanded ? 'arrowUp' : 'arrowDown'} size={14} />
  </FocusTarget>
)

interface RowProps {
  item: StreamItem
  /**
   * The text to show, which can differ from `item.name`, the label of the focus target.
   */
  name: string
  /**
   * Undefined for films and series, which are opened without a list of channels.
   */
  zapList: ChannelZapList | undefined
}

const ResultRow = ({ item, name, zapList }: RowProps) => {
  const app = useAppObjects()
  return (
    <FocusTarget
      label={item.name}
      className={styles.item}
      onSelect={() => void openCatalogItem(app, item, { channelList: zapList })}
    >
      <span className={styles.kind}>
        <Icon name={kindIcon(item.type)} size={15} />
      </span>
      <span className={styles.name}>{name}</span>
      <Icon name="chevronRight" size={16} />
    </FocusTarget>
  )
}

/*
 * Draws the state from `ResultColumns` and changes none of it. A click is reported upwards as a
 * column and a row index, and the new cursor or opened group comes back through the observed
 * state. Each column scrolls its own list to its focused row. Headers, items and `seeMore` rows
 * are drawn from one flat list, whose indexes serve for the cursor, the clicks and the scrolling
 * alike.
 */
import { observer } from 'mobx-react-lite'
import { useLayoutEffect, useRef } from 'react'
import type { StreamItem } from '../../../core/catalog'
import { shownName, shownYear } from '../../../core/titles/shownTitle'
import { Artwork } from '../../ui/artwork/Artwork'
import { Icon } from '../../ui/icons/Icon'
import { animateScrollTo } from '../../ui/motion'
import { MissingPicture } from '../../ui/posters/missing'
import type { ResultGroup } from '../groupResults'
import { kindIcon } from '../kindIcon'
import { listedOfGroup, type ResultColumn, type ResultColumns, sectionTitles } from './ResultColumns'
import styles from './TvResultColumns.module.css'

interface Props {
  results: ResultColumns
  /** Whether the focus is in the results. */
  focused: boolean
  /**
   * `row` is an index in `column.rows`, so it can also mean a header or a `seeMore` row.
   */
  onSelect: (column: ResultColumn, row: number) => void
}

/** Search results in three columns: channels, films and series. Each column is divided into groups. */
export const TvResultColumns = observer(({ results, focused, onSelect }: Props) => (
  <div className={styles.columns}>
    {results.columns.map(column => (
      <Column
        key={column.section}
        column={column}
        focused={focused && column === results.column}
        onSelect={row => onSelect(column, row)}
      />
    ))}
  </div>
))

interface ColumnProps {
  column: ResultColumn
  /**
   * True for one column at most, and for none while the focus is outside the results.
   */
  focused: boolean
  onSelect: (row: number) => void
}

/**
 * Space left above the focused row when scrolling: a row at 120 is scrolled to 112.
 */
const air = 8

/**
 * The list is found by position, so each kind of row has to render exactly one element. A wrapper
 * or an extra child would shift the cursor against the rows.
 */
const Column = observer(({ column, focused, onSelect }: ColumnProps) => {
  const list = useRef<HTMLDivElement>(null)
  const { section, items, rows, expanded, focusedRow } = column
  // Runs before the browser paints, and only when the index changes. Opening a group under the
  // cursor therefore does not scroll.
  useLayoutEffect(() => {
    // Undefined in an empty column, which has no list element.
    const row = list.current?.children[focusedRow] as HTMLElement | undefined
    if (row) animateScrollTo(list.current!, { top: row.offsetTop - air })
  }, [focusedRow])
  return (
    <div className={styles.column} data-section={section} data-focused={focused || undefined}>
      <div className={styles.title}>
        <i />
        {sectionTitles[section]}
        <span>{items.length}</span>
      </div>
      {items.length ? (
        <div ref={list} className={styles.list}>
          {rows.map(({ kind, group, item }, index) => {
            // `focusedRow` is kept in columns without the cursor, too, so it counts as selected
            // only along with `focused`.
            const row = { selected: focused && index === focusedRow, onSelect: () => onSelect(index) }
            // `item` is set in item rows only, so testing it settles the kind and gives the type
            // check a defined item. What is left after `seeMore` is a header.
            if (item) return <TvResultRow key={index} item={item} {...row} />
            if (kind === 'seeMore') return <TvMoreResultsRow key={index} group={group} {...row} />
            return <TvResultGroupHeader key={index} group={group} expanded={expanded.has(group)} {...row} />
          })}
        </div>
      ) : (
        <p className={styles.none}>Sin resultados</p>
      )}
    </div>
  )
})

interface RowProps {
  selected: boolean
  onSelect: () => void
}

/**
 * Shows the full size of the group, although an open one lists just a few items. Items without a
 * category get a substitute name.
 */
const TvResultGroupHeader = ({
  group,
  expanded,
  selected,
  onSelect,
}: RowProps & { group: ResultGroup; expanded: boolean }) => (
  <div className={styles.row} data-selected={selected || undefined} onClick={onSelect}>
    <div className={styles.group} data-expanded={expanded || undefined}>
      <Icon name="chevronRight" size={16} />
      <b>{group.name || '(sin categoría)'}</b>
      <span>{group.items.length}</span>
    </div>
  </div>
)

const TvResultRow = ({ item, selected, onSelect }: RowProps & { item: StreamItem }) => {
  // Empty parts drop out together with their separator: "2019 · Cine", or just "Cine" without a
  // year. If both are empty, the line is not drawn.
  const about = [shownYear(item), item.categoryName.trim()].filter(Boolean).join(' · ')
  const icon = <MissingPicture icon={kindIcon(item.type)} size={12} />
  return (
    <div className={styles.row} data-selected={selected || undefined} onClick={onSelect}>
      <div className={styles.item}>
        <div className={styles.picture} data-kind={item.type}>
          <Artwork
            src={item.logo ?? undefined}
            fit={item.type === 'live' ? 'contain' : 'cover'}
            shownWidth={30}
            fallback={icon}
          />
        </div>
        <div className={styles.texts}>
          <b>{shownName(item)}</b>
          {about && <span>{about}</span>}
        </div>
      </div>
    </div>
  )
}

const TvMoreResultsRow = ({ group, selected, onSelect }: RowProps & { group: ResultGroup }) => {
  // At least 1, because the row exists only for groups longer than the limit. A group of 8 gives 8
  // - 3 = 5.
  const more = group.items.length - listedOfGroup
  return (
    <div className={styles.row} data-selected={selected || undefined} onClick={onSelect}>
      <div className={styles.more}>
        <Icon name="list" size={12} />
        <span>{group.name ? `${more} más en ${group.name}` : `${more} más resultados`}</span>
        <Icon name="chevronRight" size={12} />
      </div>
    </div>
  )
}

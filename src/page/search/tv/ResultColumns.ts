/*
 * Holds the state of the TV results: what is open in each column and where the cursor stands.
 * Grouped items are flattened into a single list of rows, so the cursor in a column is just an
 * index. Opening or closing a group changes that list, and the index is then brought back into
 * range. `ResultColumns` adds which of the three columns has the cursor, while each column
 * remembers its own row.
 */
import { makeAutoObservable, observableRef } from 'mobx'
import type { StreamItem } from '../../../core/catalog'
import type { AiSearchResult } from '../../../device/api'
import { groupResults, type ResultGroup } from '../groupResults'

/** Kinds of rows in a result column of the TV search. */
export type TvSearchRowKind = 'header' | 'item' | 'seeMore'

/**
 * Each row knows its group, so a header or a `seeMore` row can be acted on without searching for
 * it.
 */
export interface ResultRow {
  kind: TvSearchRowKind
  group: ResultGroup
  /** Only in `item` rows. */
  item?: StreamItem
}

export type ResultSection = 'live' | 'movies' | 'series'

export const sectionTitles: Record<ResultSection, string> = {
  live: 'EN DIRECTO',
  movies: 'PELÍCULAS',
  series: 'SERIES',
}

/** Number of results listed per group. A separate page shows all of them. */
export const listedOfGroup = 3

/** Search results of one kind, by group, and the focused row. */
export class ResultColumn {
  /**
   * Index in `rows`, where headers and `seeMore` rows count too.
   */
  focusedRow = 0
  /**
   * Holds the very objects from `groups`, compared by identity.
   */
  expanded: ReadonlySet<ResultGroup> = new Set()
  readonly groups: readonly ResultGroup[]

  constructor(
    readonly section: ResultSection,
    readonly items: readonly StreamItem[],
  ) {
    // Trimming puts "Cine" and "Cine " into one group. A name of spaces only becomes an empty
    // string.
    this.groups = groupResults(items, ({ categoryName }) => categoryName.trim())
    // Only replacing the `expanded` set is observed, not a change inside it.
    makeAutoObservable(this, { section: false, items: false, groups: false, expanded: observableRef })
    this.reset()
  }

  /**
   * An open group of 5 followed by a closed one gives 6 rows: header, 3 items, `seeMore`, header.
   * A group of exactly 3 gets no `seeMore` row.
   */
  get rows(): ResultRow[] {
    return this.groups.flatMap(group => {
      const header: ResultRow = { kind: 'header', group }
      if (!this.expanded.has(group)) return header
      const items = group.items
        .slice(0, listedOfGroup)
        .map((item): ResultRow => ({ kind: 'item', group, item }))
      const hasMore = group.items.length > listedOfGroup
      return [header, ...items, ...(hasMore ? [{ kind: 'seeMore', group } as const] : [])]
    })
  }

  reset() {
    this.expanded = new Set(this.groups.slice(0, 1))
    this.focusedRow = 0
  }

  toggle(group: ResultGroup) {
    const expanded = new Set(this.expanded)
    if (!expanded.delete(group)) expanded.add(group)
    this.expanded = expanded
    // Closing a group can leave the cursor beyond the end. In the example of 6 rows, closing the
    // first group leaves 2, and a cursor at 5 moves to 1.
    this.focusRow(this.focusedRow)
  }

  focusRow(row: number) {
    // In a column without rows the upper bound is -1, so the outer `Math.max` keeps the index at
    // 0.
    this.focusedRow = Math.max(0, Math.min(row, this.rows.length - 1))
  }
}

/** The results of a search in three columns. Moving the focus sideways skips empty columns. */
export class ResultColumns {
  focused = 0
  readonly columns: readonly ResultColumn[]

  constructor({ live, movies, series }: AiSearchResult) {
    this.columns = [
      new ResultColumn('live', live),
      new ResultColumn('movies', movies),
      new ResultColumn('series', series),
    ]
    makeAutoObservable(this, { columns: false })
    this.reset()
  }

  get isEmpty(): boolean {
    return this.columns.every(({ items }) => !items.length)
  }

  get column(): ResultColumn {
    // `focused` has to stay a valid index for this to hold.
    return this.columns[this.focused]!
  }

  reset() {
    for (const column of this.columns) column.reset()
    // Starts in the first column with results. `findIndex` gives -1 if all are empty, which
    // becomes 0.
    this.focused = Math.max(
      0,
      this.columns.findIndex(({ items }) => items.length > 0),
    )
  }

  /**
   * The column has to be one of `columns`, as `indexOf` gives -1 for another.
   */
  focus(column: ResultColumn, row: number) {
    this.focused = this.columns.indexOf(column)
    column.focusRow(row)
  }

  /**
   * With the cursor in column 0 and no films, a step of 1 leads to column 2. If no filled column
   * lies that way, the cursor stays.
   */
  moveAcross(step: 1 | -1) {
    for (let next = this.focused + step; this.columns[next]; next += step) {
      if (!this.columns[next]!.items.length) continue
      this.focused = next
      return
    }
  }
}

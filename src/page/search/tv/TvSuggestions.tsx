/*
 * Draws one sideways-scrolling row of cards for each suggested kind, or a message when there is
 * nothing to draw. The focus is not kept here: the caller passes a cursor, the row at that
 * position receives its index, and that row marks the card and scrolls to it. A selection travels
 * back the same way, the card's index from the row being joined with the row's own index. The
 * measured height of the box decides the card height, and from that follow the card width and the
 * scroll offset.
 */
import { observer } from 'mobx-react-lite'
import { useLayoutEffect, useRef } from 'react'
import { shownName } from '../../../core/titles/shownTitle'
import { animateScrollTo } from '../../ui/motion'
import { ProgressRing } from '../../ui/states/ProgressRing'
import { StateMessage } from '../../ui/states/StateMessage'
import { useHeight } from '../../ui/useWidth'
import type { FavoriteGroupSuggestions, SuggestionRow } from '../FavoriteGroupSuggestions'
import { kindIcon } from '../kindIcon'
import { sectionTitles } from './ResultColumns'
import { TvResultCard } from './resultCards'
import styles from './TvSuggestions.module.css'

interface Props {
  suggestions: FavoriteGroupSuggestions
  /** Position of the focused suggestion; undefined if the focus is elsewhere. */
  cursor: { row: number; index: number } | undefined
  /** Whether the keyboard covers the lower part of the suggestions. */
  isCovered: boolean
  onSelect: (row: number, index: number) => void
}

/** Shown before a search: titles from the user's favourite groups. */
export const TvSuggestions = observer(({ suggestions, cursor, isCovered, onSelect }: Props) => {
  // These are tested in order: no favourite groups, then no rows (a ring while loading, a message
  // otherwise), then the rows. Rows that are already there therefore stay on screen while more is
  // loading.
  const { rows, hasFavoriteGroups, isLoading, movieGroups, seriesGroups } = suggestions
  const box = useRef<HTMLDivElement>(null)
  const height = useHeight(() => box.current)
  const cardHeight = suggestionCardHeight(height, rows.length)
  return (
    <div ref={box} className={styles.suggestions} data-covered={(isCovered && !rows.length) || undefined}>
      {!hasFavoriteGroups ? (
        <StateMessage
          icon="starred"
          title="Marca tus géneros favoritos"
          text="Ve a Cine o Series → Mis géneros y pulsa ★ en los que más uses. Aquí verás sugerencias de tu catálogo."
        />
      ) : !rows.length ? (
        isLoading ? (
          <div className={styles.ring}>
            <ProgressRing size={28} />
          </div>
        ) : (
          <StateMessage
            icon="movieOutline"
            title="Tus géneros favoritos no tienen títulos disponibles ahora mismo."
          />
        )
      ) : (
        <>
          {!movieGroups.length && <Hint section="Cine" />}
          {rows.map((row, index) => (
            <Row
              key={row.kind}
              row={row}
              cardHeight={cardHeight}
              focusedIndex={cursor?.row === index ? cursor.index : undefined}
              onSelect={card => onSelect(index, card)}
            />
          ))}
          {!seriesGroups.length && <Hint section="Series" />}
        </>
      )}
    </div>
  )
})

const Hint = ({ section }: { section: 'Cine' | 'Series' }) => (
  <p className={styles.hint}>
    Sin géneros favoritos en {section} — ve a {section} → Mis géneros y pulsa ★ para verlos aquí.
  </p>
)

/**
 * Shares the box height among the rows after taking off 12 between rows, 28 once and 33 per row,
 * then keeps the result within 118 to 200. Two rows in a height of 500 give (500 - 12 - 28 - 66) /
 * 2 = 197; in 300 they would get 97, so 118 is used. Without rows, the divisor 1 avoids dividing
 * by zero.
 */
const suggestionCardHeight = (height: number, rows: number) =>
  Math.max(118, Math.min(200, (height - 12 * (rows - 1) - 28 - 33 * rows) / (rows || 1)))

/**
 * Counted as the distance between two cards when scrolling. If the drawn distance differed by 2
 * pixels, the card at index 10 would be missed by 20.
 */
const gap = 10

interface RowProps {
  row: SuggestionRow
  cardHeight: number
  focusedIndex: number | undefined
  onSelect: (index: number) => void
}

const Row = ({ row: { kind, items }, cardHeight, focusedIndex, onSelect }: RowProps) => {
  const list = useRef<HTMLDivElement>(null)
  const width = (cardHeight * 2) / 3
  useLayoutEffect(() => {
    // Brings the focused card to the left edge: with a card height of 180 the width is 120, so
    // index 3 scrolls to 3 * 130 = 390. A changed width moves every card, hence it runs again for
    // that too. When the focus leaves the row, its scroll position stays.
    if (focusedIndex !== undefined) animateScrollTo(list.current!, { left: focusedIndex * (width + gap) })
  }, [focusedIndex, width])
  return (
    <div className={styles.row} data-focused={focusedIndex !== undefined || undefined}>
      <div className={styles.title}>
        {sectionTitles[kind]}
        <span>{items.length}</span>
      </div>
      <div ref={list} className={styles.cards}>
        {items.map((item, index) => (
          <TvResultCard
            key={index}
            title={shownName(item)}
            picture={item.logo}
            icon={kindIcon(item.type)}
            width={width}
            height={cardHeight}
            focused={index === focusedIndex}
            onSelect={() => onSelect(index)}
          />
        ))}
      </div>
    </div>
  )
}

import { observer } from 'mobx-react-lite'
import { ProgressRing } from '../../ui/states/ProgressRing'
import styles from './TvHomeSection.module.css'
import type { TvHomeCard, TvHomeRow, TvHomeState } from './TvHomeState'
import { useHeldCard } from './useHeldCard'

interface Props {
  home: TvHomeState
}

interface RowProps extends Props {
  row: TvHomeRow
}

/** Rows under one heading. Rows without content are hidden. */
export const TvHomeSection = observer(({ home, rows }: Props & { rows: readonly TvHomeRow[] }) => {
  const shown = rows.filter(({ cards, isLoading, nothing }) => cards.length > 0 || isLoading || nothing)
  if (shown.length === 0) return null
  return (
    <section className={styles.section}>
      <Heading home={home} rows={rows} />
      {shown.map(row => (
        <Row key={row.zone} home={home} row={row} />
      ))}
    </section>
  )
})

const Heading = observer(({ home, rows }: Props & { rows: readonly TvHomeRow[] }) => {
  const isHighlighted = home.hasFocus && rows.some(({ zone }) => zone === home.zone)
  return (
    <header className={styles.header} data-highlighted={isHighlighted || undefined}>
      {rows[0]!.heading}
    </header>
  )
})

const Row = observer(({ home, row }: RowProps) => {
  const { zone, cards, isLoading, nothing, posters, source, tip } = row
  const held = useHeldCard(cards.some(({ hold }) => hold) ? index => void cards[index]?.hold?.() : undefined)
  return (
    <>
      {source && <p className={styles.source}>{source}</p>}
      <div className={posters ? styles.row : styles.buttons} data-zone={zone} style={posters} {...held}>
        {cards.map((card, index) => (
          <Card key={card.key} home={home} row={row} card={card} index={index} />
        ))}
        {cards.length === 0 && (isLoading ? <Waiting /> : <p className={styles.nothing}>{nothing}</p>)}
      </div>
      {tip && <p className={styles.tip}>{tip}</p>}
    </>
  )
})

const Card = observer(({ home, row, card, index }: RowProps & { card: TvHomeCard; index: number }) => {
  const focused = home.isAt(row.zone, index)
  return card.draw?.({ focused, held: focused && home.isHeld, onSelect: () => home.tap(row, index) })
})

const Waiting = () => (
  <div className={styles.waiting}>
    <ProgressRing size={18} />
  </div>
)

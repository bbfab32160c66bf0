import { computed, makeAutoObservable, runInAction } from 'mobx'
import type { ReactNode } from 'react'
import { type KeyPress, SelectKeyLongPress } from '../../ui/focus'

/** What a card has to know to draw itself. */
export interface CardLook {
  focused: boolean
  /** True while OK is held on the card. */
  held: boolean
  onSelect: () => void
}

/** Anything the cursor can be on: a poster or a button. */
export interface TvHomeCard {
  key: string
  draw?(look: CardLook): ReactNode
  /** Called for OK or a tap. Without it, moving the cursor to the card selects it, and OK moves on to the row below. */
  open?(): unknown
  /** Called when OK or a finger is held. */
  hold?(): unknown
}

/** A row of the TV home: its cards, what OK does on them, and whether they are loading. */
export interface TvHomeRow {
  /** Identifies the row on the page. */
  readonly zone: string
  readonly cards: readonly TvHomeCard[]
  /** True while the cards are loading. The remote can already move to the row. */
  readonly isLoading?: boolean
  /** Loads what is missing or out of date. */
  refresh?(): unknown
  /** Index of the current card, if the row tracks it itself; `reach` changes it. */
  readonly index?: number
  reach?(index: number): void
  /** True if a cursor that enters the row from above returns to its last position there, not to the first card. */
  readonly keepsPlace?: boolean
  /** Without a heading, the row belongs to the section above. */
  readonly heading?: ReactNode
  /** Small print: `source` above the cards, `tip` below them. */
  readonly source?: string
  readonly tip?: string
  /** Text shown when the row is empty and not loading. An empty row without this text is hidden. */
  readonly nothing?: string
  /** Height of the row and gap between its posters. Without it, the cards are buttons. */
  readonly posters?: { height: number; gap: number }
}

interface Surroundings {
  /** Returns the rows from top to bottom. Must read observable state, so that the screen follows changes. */
  rows(): readonly TvHomeRow[]
  focusTopNavigation(): void
  search(): void
}

/** The cursor of the TV home. The screen has a single focus target and draws the cursor itself. */
export class TvHomeState {
  hasFocus = false
  /** True while OK is held on a card with a hold action. */
  isHeld = false
  /** True if the latest key press was the repeat of a held key: cards then pass too fast for animations. */
  isRunning = false
  private chosenZone = ''
  /** Key of the card under the cursor, so that the cursor stays on it when the row changes. */
  private chosenKey?: string = undefined
  private readonly places = new Map<string, number>()
  readonly #surroundings: Surroundings
  readonly #hold = new SelectKeyLongPress(isHeld => runInAction(() => (this.isHeld = isHeld)))

  constructor(surroundings: Surroundings) {
    this.#surroundings = surroundings
    makeAutoObservable(this, { isAt: false }, { autoBind: true })
  }

  get rows(): readonly TvHomeRow[] {
    return this.#surroundings.rows()
  }

  /** The rows that the remote can reach. */
  private get openRows(): readonly TvHomeRow[] {
    const open = this.rows.filter(({ cards, isLoading }) => cards.length > 0 || isLoading)
    return open.length > 0 ? open : this.rows.slice(0, 1)
  }

  /**
   * The selected row. If that row has become empty, the nearest of the `openRows` above it, or else the first of the
   * `openRows`.
   */
  private get row(): TvHomeRow {
    const { rows, openRows } = this
    const above = rows.slice(0, rows.findIndex(({ zone }) => zone === this.chosenZone) + 1)
    return above.findLast(row => openRows.includes(row)) ?? openRows[0]!
  }

  get zone(): string {
    return this.row.zone
  }

  get index(): number {
    const { cards, index, zone } = this.row
    if (index !== undefined) return index
    const same = zone === this.chosenZone ? cards.findIndex(({ key }) => key === this.chosenKey) : -1
    return same >= 0 ? same : this.placeIn(this.row)
  }

  /** True in the first row that the remote can reach. */
  get isOnTop(): boolean {
    return this.row === this.openRows[0]
  }

  /**
   * Whether the cursor is on this card. A card that calls this is redrawn only when the cursor reaches or leaves it.
   */
  isAt(zone: string, index = 0): boolean {
    return computed(() => this.hasFocus && this.zone === zone && this.index === index).get()
  }

  onFocusChange(hasFocus: boolean) {
    this.hasFocus = hasFocus
    // The release of a held key will go to another element, so it can't end the press here.
    if (!hasFocus) this.#hold.cancel()
  }

  onKey({ key, phase, event }: KeyPress): boolean {
    const isOk = key === 'ok' || key === 'space'
    const hold = this.row.cards[this.index]?.hold
    if (isOk && hold) {
      if (phase === 'down') this.#hold.onSelectKeyDown(hold, event)
      else if (phase === 'up' && this.#hold.onSelectKeyUp(event)) this.select()
      return true
    }
    if (phase === 'up') return false
    this.isRunning = phase === 'repeat'
    switch (key) {
      case 'left':
      case 'right':
        // In rows with `reach`, a held arrow moves the cursor only once, because these rows load something for each
        // card.
        if (phase === 'down' || !this.row.reach) this.moveAlong(key === 'left' ? -1 : 1)
        return true
      case 'up':
      case 'down':
        if (phase === 'down') this.moveAcross(key === 'up' ? -1 : 1)
        return true
      case 'search':
        if (phase === 'down') this.#surroundings.search()
        return true
      default:
        if (isOk && phase === 'down') this.select()
        return isOk
    }
  }

  /** Called for a tap or click. */
  tap(row: TvHomeRow, index: number) {
    this.place(row, index)
    row.reach?.(index)
    row.cards[index]?.open?.()
  }

  private select() {
    const { row, index } = this
    const card = row.cards[index]
    if (!card) return
    if (card.open) return void card.open()
    row.reach?.(index)
    this.moveAcross(1)
  }

  private moveAlong(step: -1 | 1) {
    const { row, index } = this
    this.#hold.cancel()
    const next = index + step
    if (next < 0 || next >= row.cards.length) return
    this.place(row, next)
    row.reach?.(next)
  }

  private moveAcross(step: -1 | 1) {
    this.#hold.cancel()
    const next = this.openRows[this.openRows.indexOf(this.row) + step]
    if (next) this.place(next, step > 0 && !next.keepsPlace ? 0 : this.placeIn(next))
    else if (step < 0) this.#surroundings.focusTopNavigation()
  }

  private place(row: TvHomeRow, index: number) {
    this.chosenZone = row.zone
    this.chosenKey = row.cards[index]?.key
    this.places.set(row.zone, index)
  }

  private placeIn({ zone, cards }: TvHomeRow): number {
    return Math.max(0, Math.min(this.places.get(zone) ?? 0, cards.length - 1))
  }
}

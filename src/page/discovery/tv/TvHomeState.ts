import { computed, makeAutoObservable, runInAction } from 'mobx'
import type { ReactNode } from 'react'
import { type KeyPress, SelectKeyLongPress } from '../../ui/focus'

/** How a card stands under the cursor. */
export interface CardLook {
  focused: boolean
  /** OK is held on it. */
  held: boolean
  onSelect: () => void
}

/** What the cursor can stand on: a poster, a button. */
export interface TvHomeCard {
  key: string
  draw?(look: CardLook): ReactNode
  /** OK. Without it the cursor alone has chosen the card, and OK goes on to the row below. */
  open?(): unknown
  /** OK or a finger, held. */
  hold?(): unknown
}

/** A row of the TV home: what it shows, whether that is on its way, and by its cards what OK does. */
export interface TvHomeRow {
  /** Names it on the page. */
  readonly zone: string
  readonly cards: readonly TvHomeCard[]
  /** The remote can go there all the same. */
  readonly isLoading?: boolean
  /** Asks for what is missing or out of date. */
  refresh?(): unknown
  /** Of its card, where a row knows that by itself; `reach` moves it there. */
  readonly index?: number
  reach?(index: number): void
  /** Who comes from above finds the card that was left last, not the first one. */
  readonly keepsPlace?: boolean
  /** A row without one stands under that of the row before. */
  readonly heading?: ReactNode
  /** Small print above and below the cards. */
  readonly source?: string
  readonly tip?: string
  /** Said where nothing is, and nothing on its way; without it there is no row then. */
  readonly nothing?: string
  /** The place of posters, also of those on their way; without it the cards are buttons. */
  readonly posters?: { height: number; gap: number }
}

interface Surroundings {
  /** From top to bottom; observed. */
  rows(): readonly TvHomeRow[]
  focusTopNavigation(): void
  search(): void
}

/** Where the cursor of the TV home stands. The screen has one place for the focus and draws the cursor itself. */
export class TvHomeState {
  hasFocus = false
  /** OK is held on a card that can be held. */
  isHeld = false
  /** An arrow is held: cards pass by too fast to be followed in motion. */
  isRunning = false
  private chosenZone = ''
  /** Rows change under the cursor: it stays on its card. */
  private chosenKey?: string = undefined
  private readonly places = new Map<string, number>()
  private readonly surroundings: Surroundings
  private readonly hold = new SelectKeyLongPress(isHeld => runInAction(() => (this.isHeld = isHeld)))

  constructor(surroundings: Surroundings) {
    this.surroundings = surroundings
    makeAutoObservable<this, 'surroundings' | 'hold'>(
      this,
      { isAt: false, surroundings: false, hold: false },
      { autoBind: true },
    )
  }

  get rows(): readonly TvHomeRow[] {
    return this.surroundings.rows()
  }

  /** Those that the remote can go to. */
  private get openRows(): readonly TvHomeRow[] {
    const open = this.rows.filter(({ cards, isLoading }) => cards.length > 0 || isLoading)
    return open.length > 0 ? open : this.rows.slice(0, 1)
  }

  /** A row that has become empty gives the cursor to the one above. */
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

  /** Nothing above could be reached. */
  get isOnTop(): boolean {
    return this.row === this.openRows[0]
  }

  /** For cards: each is drawn anew only when the cursor comes to it or leaves it. */
  isAt(zone: string, index = 0): boolean {
    return computed(() => this.hasFocus && this.zone === zone && this.index === index).get()
  }

  onFocusChange(hasFocus: boolean) {
    this.hasFocus = hasFocus
    // The release of a held key arrives elsewhere.
    if (!hasFocus) this.hold.cancel()
  }

  onKey({ key, phase, event }: KeyPress): boolean {
    const isOk = key === 'ok' || key === 'space'
    const hold = this.row.cards[this.index]?.hold
    if (isOk && hold) {
      if (phase === 'down') this.hold.onSelectKeyDown(hold, event)
      else if (phase === 'up' && this.hold.onSelectKeyUp(event)) this.select()
      return true
    }
    if (phase === 'up') return false
    this.isRunning = phase === 'repeat'
    switch (key) {
      case 'left':
      case 'right':
        // What follows the cursor is followed card by card.
        if (phase === 'down' || !this.row.reach) this.moveAlong(key === 'left' ? -1 : 1)
        return true
      case 'up':
      case 'down':
        if (phase === 'down') this.moveAcross(key === 'up' ? -1 : 1)
        return true
      case 'search':
        if (phase === 'down') this.surroundings.search()
        return true
      default:
        if (isOk && phase === 'down') this.select()
        return isOk
    }
  }

  /** With a finger or the mouse. */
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
    this.hold.cancel()
    const next = index + step
    if (next < 0 || next >= row.cards.length) return
    this.place(row, next)
    row.reach?.(next)
  }

  private moveAcross(step: -1 | 1) {
    this.hold.cancel()
    const next = this.openRows[this.openRows.indexOf(this.row) + step]
    if (next) this.place(next, step > 0 && !next.keepsPlace ? 0 : this.placeIn(next))
    else if (step < 0) this.surroundings.focusTopNavigation()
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

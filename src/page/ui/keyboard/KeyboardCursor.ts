import { makeAutoObservable } from 'mobx'

export type TvKeyboardPage = 'abc' | 'capitals' | 'num' | 'sym'

export const backspaceKey = '⌫'
export const spaceKey = '⎵'
export const clearKey = 'BORRAR TODO'

/** A keyboard's keys by row. A key types its label, unless it has a function of its own. */
export interface KeyboardKeys {
  pages: Partial<Record<TvKeyboardPage, readonly (readonly string[])[]>>
  /** The last row of every page. */
  actions: readonly string[]
}

/** The letters of the TV's search keyboards. */
export const letterRows = [[...'QWERTYUIOP', backspaceKey], [...'ASDFGHJKL', spaceKey], [..."ZXCVBNM.'-"]]

type Direction = 'up' | 'down' | 'left' | 'right'

/** The position of the selected key on an on-screen keyboard. It doesn't wrap around. */
export class KeyboardCursor {
  page: TvKeyboardPage = 'abc'
  row = 0
  column = 0
  readonly keys: KeyboardKeys

  constructor(keys: KeyboardKeys) {
    this.keys = keys
    makeAutoObservable(this, { keys: false })
  }

  get rows(): readonly (readonly string[])[] {
    return [...this.keys.pages[this.page]!, this.keys.actions]
  }

  get isOnActions(): boolean {
    return this.row === this.rows.length - 1
  }

  get key(): string {
    return this.rows[this.row]![this.column]!
  }

  showPage(page: TvKeyboardPage) {
    this.page = page
    this.place(0, 0)
  }

  place(row: number, column: number) {
    this.row = row
    this.column = column
  }

  /** Moves to the next key. Returns false at the edge, where the screen decides what happens. */
  move(direction: Direction): boolean {
    const row = this.row + (direction === 'down' ? 1 : direction === 'up' ? -1 : 0)
    const column = this.column + (direction === 'right' ? 1 : direction === 'left' ? -1 : 0)
    const keys = this.rows[row]
    if (!keys || column < 0 || (row === this.row && column >= keys.length)) return false
    this.place(row, Math.min(column, keys.length - 1))
    return true
  }
}

/** Removes the last character, even if it consists of several UTF-16 units. */
export const withoutLastCharacter = (text: string): string => [...text].slice(0, -1).join('')

import { createContext, useContext } from 'react'

/**
 * What the TV shell offers the screens inside it. The shell makes it a single observable object, so a screen redraws
 * only for the fields it reads.
 */
export interface ShellScope {
  readonly currentIndex: number
  readonly navFocused: boolean
  /** Incremented when a section is entered, even if it is already the current one; not by moving along the tabs. */
  readonly selectionCounter: number
  focusTopNavigation(): void
  leaveTopNavigation(): void
  /** Makes the shell ignore the next Back. */
  suppressNextBackPress(): void
  selectShellSection(index: number): void
  /** Returns and clears the search text that was typed outside any text field: typing there opens the search. */
  takeTyped(): string
}

export const ShellScopeContext = createContext<ShellScope | undefined>(undefined)

/** The TV shell around this screen; undefined on phones and tablets, and in pages opened above the shell. */
export const useShellScope = (): ShellScope | undefined => useContext(ShellScopeContext)

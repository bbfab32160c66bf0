import { createContext, useContext } from 'react'

/**
 * What the TV shell offers the screens inside it. The shell makes one observable object of it, so a screen redraws
 * only for the fields it reads.
 */
export interface ShellScope {
  readonly currentIndex: number
  readonly navFocused: boolean
  /** Grows when a section is chosen, also when it is the current one again. */
  readonly selectionCounter: number
  focusTopNavigation(): void
  leaveTopNavigation(): void
  /** The next Back that reaches the shell does nothing. */
  suppressNextBackPress(): void
  selectShellSection(index: number): void
  /** What was typed where nothing takes letters: the search begins with it. */
  takeTyped(): string
}

export const ShellScopeContext = createContext<ShellScope | undefined>(undefined)

/** The TV shell around this screen; none on phones, tablets and in pages opened above the shell. */
export const useShellScope = (): ShellScope | undefined => useContext(ShellScopeContext)

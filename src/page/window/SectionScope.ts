import { reaction } from 'mobx'
import { createContext, useContext, useEffect, useRef } from 'react'

/** Identifies a section. The same on phones, tablets and TVs, although the section's index differs. */
export type SectionId = 'home' | 'live' | 'movies' | 'series' | 'search' | 'discover' | 'settings'

/** What a shell knows about its sections. */
export interface SectionSwitch {
  readonly currentIndex: number
  /** Sections whose screen has been created. */
  readonly visitedSections: ReadonlySet<number>
  /**
   * Returns a number that increases each time the section is entered; 0 if it hasn't been. On a TV, a section is
   * entered when the user opens it, not when they only move along the tabs; the number is 0 again once the focus has
   * returned to the tab bar. On phones and tablets, the number only counts how often the search was opened, and stays 0
   * for sections without the search.
   */
  entryOf(index: number): number
  /** Moves the focus to the current section's item in the side rail, bottom bar or tab bar. */
  focusNavigation(): void
}

/** The section that a screen belongs to. Used on phones, tablets and TVs alike. */
export class SectionScope {
  constructor(
    private readonly shell: SectionSwitch,
    private readonly index: number,
  ) {}

  /** False while another section is shown. This screen then stays mounted, but hidden. */
  get isShown(): boolean {
    return this.shell.currentIndex === this.index
  }

  /** Increases each time this section is entered: see `SectionSwitch.entryOf`. */
  get entry(): number {
    return this.shell.entryOf(this.index)
  }

  focusNavigation() {
    this.shell.focusNavigation()
  }
}

export const SectionContext = createContext<SectionScope | undefined>(undefined)

/** The section around this screen; undefined in pages opened above the shell. */
export const useSection = (): SectionScope | undefined => useContext(SectionContext)

interface Visits {
  /** Called when the section is visible again, even if the user is only moving along the tabs. */
  onShownAgain?(): void
  /** Called when another section replaces this one. */
  onHidden?(): void
  /**
   * Called each time the section is entered, including the first time: see `SectionSwitch.entryOf`. On a TV, the focus
   * has already returned to its last position in the section; this function can move it elsewhere.
   */
  onEntered?(): void
}

/**
 * Calls the functions of `visits` when the user leaves the screen's section or returns to it. In pages above the shell,
 * they are never called.
 */
export function useSectionVisits(visits: Visits) {
  const section = useSection()
  const latest = useRef(visits)
  latest.current = visits
  useEffect(() => {
    if (!section) return
    const stops = [
      reaction(
        () => section.isShown,
        isShown => (isShown ? latest.current.onShownAgain?.() : latest.current.onHidden?.()),
      ),
      reaction(
        () => section.entry,
        entry => entry > 0 && latest.current.onEntered?.(),
        { fireImmediately: true },
      ),
    ]
    return () => {
      for (const stop of stops) stop()
    }
  }, [section])
}

type OpenSection = (id: SectionId) => void
let openInShell: OpenSection | undefined

/** Shows another section. A page above the shell still covers it until `closeToFirstPage` is called. */
export const openSection: OpenSection = id => openInShell?.(id)

/** Registers the current shell as the one that `openSection` controls. */
export function useOpenSection(open: OpenSection) {
  useEffect(() => {
    openInShell = open
    return () => {
      if (openInShell === open) openInShell = undefined
    }
  }, [open])
}

import { reaction } from 'mobx'
import { createContext, useContext, useEffect, useRef } from 'react'

/** What a section is about. The window may grow or shrink into the other shell: the section stays. */
export type SectionId = 'home' | 'live' | 'movies' | 'series' | 'search' | 'discover' | 'settings'

/** What a shell knows of its sections. */
export interface SectionSwitch {
  readonly currentIndex: number
  /** Sections that have been built. */
  readonly visitedSections: ReadonlySet<number>
  /** Changes for a section each time the remote is sent into its page. */
  entryOf(index: number): number
  /** Moves the focus to the current section's place in the rail or tab bar. */
  focusNavigation(): void
}

/** The section that a screen stands in, on every device. Its fields are observable. */
export class SectionScope {
  constructor(
    private readonly shell: SectionSwitch,
    private readonly index: number,
  ) {}

  /** False while another section stands before it; the screen is kept meanwhile. */
  get isShown(): boolean {
    return this.shell.currentIndex === this.index
  }

  /** 0 until the remote has entered the section for the first time; another number for each later time. */
  get entry(): number {
    return this.shell.entryOf(this.index)
  }

  focusNavigation() {
    this.shell.focusNavigation()
  }
}

export const SectionContext = createContext<SectionScope | undefined>(undefined)

/** The section around this screen; none in pages opened above the shell. */
export const useSection = (): SectionScope | undefined => useContext(SectionContext)

interface Visits {
  /** The section is in sight again, maybe only in passing. */
  onShownAgain?(): void
  /** Another section has taken its place. */
  onHidden?(): void
  /**
   * The remote has come from the tab bar, also for the first time. By itself the focus returns to where it last was;
   * ask for another place here.
   */
  onEntered?(): void
}

/** For what a screen does when the user comes back to its section. Outside the shells nothing is ever told. */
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

/** Shows another section, also from a page above the shell. `closeToFirstPage` then uncovers it. */
export const openSection: OpenSection = id => openInShell?.(id)

/** The shell that is drawn opens what `openSection` asks for. */
export function useOpenSection(open: OpenSection) {
  useEffect(() => {
    openInShell = open
    return () => {
      if (openInShell === open) openInShell = undefined
    }
  }, [open])
}

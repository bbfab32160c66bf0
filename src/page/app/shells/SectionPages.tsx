import { observer } from 'mobx-react-lite'
import { type ReactNode, useEffect, useState } from 'react'
import { type FocusNode, FocusScope, firstHandler, onKeys } from '../../ui/focus'
import { followArrow } from '../../ui/focus/dispatch'
import { PageFailure } from '../../ui/routes/PageFailure'
import { PageGuard } from '../../ui/routes/PageGuard'
import { SectionContext, SectionScope, type SectionSwitch } from '../../window/SectionScope'
import { loadedLater } from '../loadedLater'
import { ProgressPage } from '../ProgressPage'
import { EarlyKeys } from './earlyKeys'
import styles from './SectionPages.module.css'
import type { Section } from './sections'

interface Props {
  sections: readonly Section[]
  shell: SectionSwitch
  /**
   * Focus nodes of the pages, only passed in the TV layout. With them, arrow keys stay within the current page, except
   * that Up returns to the tabs when there is nothing above.
   */
  pageNodes?: readonly FocusNode[]
  /** Shown above the sections with `hasSearchAbove`. */
  search?: ReactNode
  /** Whether the current page fades in. */
  fades?: boolean
}

/** The screens of all sections visited so far, stacked. Only the current one is visible and can be used. */
export const SectionPages = observer(({ sections, shell, pageNodes, search, fades }: Props) => {
  const isTv = pageNodes !== undefined
  useEffect(() => (isTv ? preloadNow(sections) : preloadWhenIdle(sections)), [sections, isTv])
  return (
    <div className={styles.pages}>
      {search && (
        <Layer isShown={sections[shell.currentIndex]?.hasSearchAbove} fades={fades}>
          {search}
        </Layer>
      )}
      {sections.map(
        (section, index) =>
          shell.visitedSections.has(index) && (
            <SectionPage
              key={section.id}
              section={section}
              index={index}
              shell={shell}
              node={pageNodes?.[index]}
              fades={fades}
            />
          ),
      )}
    </div>
  )
})

const screens = new Map<Section, ReturnType<typeof loadedLater>>()

/** Loads a section's code before the shell renders it. */
export const preloadSection = (section: Section) => screenOf(section).preload()

function screenOf(section: Section) {
  let Screen = screens.get(section)
  if (!Screen) {
    Screen = loadedLater(section.screen, <ProgressPage />)
    screens.set(section, Screen)
  }
  return Screen
}

/**
 * Loads the code of all sections immediately, because users with a remote control press the next keys as soon as they
 * open a section.
 */
function preloadNow(sections: readonly Section[]) {
  for (const section of sections) preloadSection(section)
}

const preloadAfterMs = 1500

/** Loads the code of the other sections while the page is idle, so that it is ready for their first visit. */
function preloadWhenIdle(sections: readonly Section[]): () => void {
  let next = 0
  const step = () => {
    const section = sections[next++]
    if (!section) return
    preloadSection(section)
    idle = requestIdleCallback(step, { timeout: 400 })
  }
  let idle = 0
  const timer = setTimeout(step, preloadAfterMs)
  return () => {
    clearTimeout(timer)
    cancelIdleCallback(idle)
  }
}

interface PageProps {
  section: Section
  index: number
  shell: SectionSwitch
  node: FocusNode | undefined
  fades: boolean | undefined
}

const SectionPage = observer(({ section, index, shell, node, fades }: PageProps) => {
  // Created only once, so that rendering the shell again doesn't render its screens.
  const [screen] = useState(() => {
    const Screen = screenOf(section)
    return (
      <SectionContext value={new SectionScope(shell, index)}>
        <PageGuard fallback={retry => <PageFailure retry={retry} />}>
          <Screen />
        </PageGuard>
      </SectionContext>
    )
  })
  const [earlyKeys] = useState(() => node && new EarlyKeys(node))
  const hidden = shell.currentIndex !== index
  return node ? (
    <FocusScope
      node={node}
      hidden={hidden}
      className={styles.page}
      onKey={firstHandler(earlyKeys?.keep, onKeys({ up: () => moveUpFrom(node) || shell.focusNavigation() }))}
      onFocus={() => node.hasFocus || void earlyKeys?.press()}
    >
      {screen}
    </FocusScope>
  ) : (
    <Layer
      className={section.hasSearchAbove ? styles.belowSearch : styles.page}
      isShown={!hidden}
      fades={fades}
    >
      {screen}
    </Layer>
  )
})

interface LayerProps {
  className?: string | undefined
  isShown: boolean | undefined
  fades: boolean | undefined
  children: ReactNode
}

const Layer = ({ className = '', isShown, fades, children }: LayerProps) => (
  <div
    inert={!isShown}
    className={`${className} ${isShown ? '' : styles.hidden} ${fades ? styles.fading : ''}`}
  >
    {children}
  </div>
)

/**
 * Moves the focus up within the page. Returns false if there is nothing above, or if the page is still empty and holds
 * the focus itself.
 */
const moveUpFrom = (page: FocusNode) =>
  !page.hasFocus && followArrow(document.activeElement as HTMLElement, 'up')

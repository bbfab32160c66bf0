/*
 * Shows the settings as two focus scopes side by side, a menu and a pane, both driven by the index
 * of the selected entry. Focusing an entry selects it, which unhides its page in the pane; opening
 * the entry then moves focus into that page. Left or Back in the pane leads to the selected entry
 * again. The focus nodes and page elements are created once per mount and addressed by the same
 * index as the sections.
 */
import { useState } from 'react'
import { FocusNode, FocusScope, FocusTarget, onKeys } from '../ui/focus'
import { followArrow } from '../ui/focus/dispatch'
import { isPointerDown } from '../ui/focus/pointer'
import { Icon } from '../ui/icons/Icon'
import { animateScrollTo, curves } from '../ui/motion'
import { type SettingsSection, settingsSections } from './settingsSections'
import styles from './TvSettings.module.css'

/**
 * Entries, nodes and pages are all looked up by their position in this filtered list, so indexes
 * into the unfiltered `settingsSections` must not be mixed in.
 */
const sections = settingsSections.filter(section => !section.notOnTv)

const intoSight = { alignment: 0.3, ms: 180, curve: curves.easeOut }

/**
 * A function rather than a constant, so that each mount gets its own focus nodes. The entry node
 * sits in the menu, the page node around the section in the pane.
 */
const newNodes = () =>
  sections.map(({ id }, index) => ({
    entry: new FocusNode(`settings_sec_${index}`),
    page: new FocusNode(`settings_${id}`),
  }))

/** A menu that shows the section of the focused entry next to it. Right enters the section, Left returns. */
export function TvSettings() {
  // Set only to indexes of `sections`, which is why the lookups with `!` below hold as long as
  // that list isn't empty.
  const [selected, select] = useState(0)
  const [isPaneActive, setPaneActive] = useState(false)
  // Passing the function itself lets React call it for the first render only, so the nodes keep
  // their identity while the selection changes.
  const [nodes] = useState(newNodes)
  // Always the same elements, so that moving through the menu doesn't rerender the sections.
  const [pages] = useState(() => sections.map(({ id, Section }) => <Section key={id} />))
  // Left first tries to move within the pane, for example between two buttons in a row. Only if
  // `followArrow` returns a falsy value does focus go to the selected entry. Back skips that
  // attempt.
  const backToMenu = () =>
    followArrow(document.activeElement as HTMLElement, 'left') || nodes[selected]!.entry.focus()

  // All pages stay mounted and only `hidden` changes, so a section keeps its state while the user
  // walks through the menu.
  return (
    <div className={styles.panes}>
      <FocusScope className={styles.menu} label="settings_menu" onFocus={() => setPaneActive(false)}>
        <div className={styles.entries}>
          {sections.map((section, index) => (
            <SettingsMenuEntry
              key={section.id}
              section={section}
              node={nodes[index]!.entry}
              isSelected={index === selected}
              onWalkedTo={() => select(index)}
              onOpen={() => nodes[index]!.page.focus()}
            />
          ))}
        </div>
        <div className={styles.hint}>
          <Icon name="unfold" size={12} />
          {'navegar  ·  → entrar'}
          <Icon name="chevronRight" size={12} />
        </div>
      </FocusScope>
      <FocusScope
        className={styles.pane}
        label="settings_right"
        data-active={isPaneActive || undefined}
        onFocus={() => setPaneActive(true)}
        onKey={onKeys({ left: backToMenu, back: () => nodes[selected]!.entry.focus() })}
      >
        <PaneHeader section={sections[selected]!} />
        <div className={styles.pages}>
          {sections.map(({ id }, index) => (
            <FocusScope
              key={id}
              node={nodes[index]!.page}
              className={styles.page}
              hidden={index !== selected}
              onFocus={showFromTop}
            >
              {pages[index]}
            </FocusScope>
          ))}
        </div>
      </FocusScope>
    </div>
  )
}

/**
 * Scrolls to the top, because arrow keys can't reach anything above the first control. If that would hide the focused
 * control, `keepVisible` then corrects the position.
 */
function showFromTop({ currentTarget }: { currentTarget: Element }) {
  // Skipped during a press, because scrolling would move the pressed control away from under the
  // pointer.
  if (!isPointerDown()) animateScrollTo(currentTarget, { top: 0 })
}

interface EntryProps {
  section: SettingsSection
  node: FocusNode
  isSelected: boolean
  /**
   * Called when the entry gains focus, not when it loses it, so the entry stays selected while
   * focus is in the pane.
   */
  onWalkedTo: () => void
  /**
   * Called on select or Right. The entry has focus by then and is thus already selected, so the
   * page that receives focus is a visible one.
   */
  onOpen: () => void
}

const SettingsMenuEntry = ({ section, node, isSelected, onWalkedTo, onOpen }: EntryProps) => (
  <FocusTarget
    node={node}
    className={styles.entry}
    aria-selected={isSelected}
    role="tab"
    onFocusChange={focused => focused && onWalkedTo()}
    onSelect={onOpen}
    onKey={onKeys({ right: onOpen })}
    scrollTo={intoSight}
  >
    <div className={styles.sign}>
      <Icon name={section.icon} size={20} />
    </div>
    <div className={styles.texts}>
      <div className={styles.title}>{section.title}</div>
      <div className={styles.subtitle}>{section.subtitle}</div>
    </div>
    <Icon className={styles.chevron} name="chevronRight" size={16} />
  </FocusTarget>
)

const PaneHeader = ({ section }: { section: SettingsSection }) => (
  <header className={styles.header}>
    <div className={styles.way}>
      <Icon name="back" size={12} />
      {'MENÚ  ·  navega con ← ↑ ↓'}
    </div>
    <div className={styles.heading}>
      <div className={styles.largeSign}>
        <Icon name={section.icon} size={24} />
      </div>
      <div>
        <h2 className={styles.name}>{section.title}</h2>
        <p className={styles.about}>{section.subtitle}</p>
      </div>
    </div>
  </header>
)

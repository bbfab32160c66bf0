import { makeAutoObservable, observableRef, runInAction } from 'mobx'
import { FocusNode, type ShellScope } from '../../ui/focus'
import type { SectionId, SectionSwitch } from '../../window/SectionScope'
import { indexOfSection, type ShellPlace, tvSections } from './sections'

/** Which section the TV shows, and whether the remote is in the tab bar or in the page. */
export class TvShellState implements ShellScope, SectionSwitch {
  currentIndex: number
  visitedSections: ReadonlySet<number>
  /** The focus is in the tab bar, or about to be. */
  navFocused = true
  selectionCounter = 0
  /** Tab bar and page together. */
  readonly node = new FocusNode('tv_shell')
  readonly tabBar = new FocusNode('tv_tab_bar')
  readonly tabs = tvSections.map((_, index) => new FocusNode(`tv_tab_${index}`))
  readonly pages = tvSections.map((_, index) => new FocusNode(`tv_page_${index}`))
  /** The counter's value when each section was last selected. */
  private readonly entries = tvSections.map(() => 0)
  readonly #place: ShellPlace
  #suppressNextBack = false
  #typed = ''

  constructor(place: ShellPlace) {
    this.#place = place
    this.currentIndex = indexOfSection(tvSections, place.section ?? 'home')
    this.visitedSections = new Set([this.currentIndex])
    makeAutoObservable(
      this,
      {
        visitedSections: observableRef,
        node: false,
        tabBar: false,
        tabs: false,
        pages: false,
        entryOf: false,
      },
      { autoBind: true },
    )
  }

  entryOf(index: number): number {
    return this.entries[index]!
  }

  /** Opens a section with the focus in its page. */
  selectShellSection(index: number) {
    // Asked first: a screen that wants another place than its last one asks after this.
    this.pages[index]!.focus()
    this.#suppressNextBack = false
    this.show(index)
    this.navFocused = false
    this.entries[index] = ++this.selectionCounter
  }

  openSection(id: SectionId) {
    this.selectShellSection(indexOfSection(tvSections, id))
  }

  searchFor(typed: string) {
    this.#typed += typed
    this.openSection('search')
  }

  takeTyped(): string {
    const typed = this.#typed
    this.#typed = ''
    return typed
  }

  /** For a focus that walks along the tabs: the page follows at once. */
  selectShellSectionKeepFocus(index: number) {
    this.show(index)
    this.tabs[index]!.focus()
  }

  focusTopNavigation() {
    this.#suppressNextBack = false
    this.navFocused = true
    // A page that is still being built must not take the focus any more.
    this.entries[this.currentIndex] = 0
    this.tabs[this.currentIndex]!.focus()
  }

  leaveTopNavigation() {
    this.#suppressNextBack = false
    this.navFocused = false
    this.pages[this.currentIndex]!.focus()
  }

  focusNavigation() {
    this.focusTopNavigation()
  }

  suppressNextBackPress() {
    this.#suppressNextBack = true
  }

  /** The press that was to be ignored has closed a page above the shell. */
  forgetSuppressedBack() {
    this.#suppressNextBack = false
  }

  /** Answers whether the player is to be left. */
  onBack(): boolean {
    if (this.#suppressNextBack) this.#suppressNextBack = false
    else if (this.navFocused) return true
    else this.focusTopNavigation()
    return false
  }

  /** The focus has entered or left the bar by itself. It passes through nothing on its way from one tab to the next. */
  onTabBarFocusMoved() {
    requestAnimationFrame(() => runInAction(() => (this.navFocused = this.tabBar.containsFocus)))
  }

  private show(index: number) {
    this.currentIndex = index
    this.#place.section = tvSections[index]!.id
    if (!this.visitedSections.has(index)) this.visitedSections = new Set([...this.visitedSections, index])
  }
}

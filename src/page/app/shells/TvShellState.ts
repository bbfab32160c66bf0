import { makeAutoObservable, observableRef, runInAction } from 'mobx'
import { FocusNode, type ShellScope } from '../../ui/focus'
import type { SectionId, SectionSwitch } from '../../window/SectionScope'
import { indexOfSection, type ShellPlace, tvSections } from './sections'

/** State of the TV shell: the section, and whether the focus is in the tab bar or in the page. */
export class TvShellState implements ShellScope, SectionSwitch {
  currentIndex: number
  visitedSections: ReadonlySet<number>
  /** True if the focus is in the tab bar, or about to be. */
  navFocused = true
  selectionCounter = 0
  /** Contains the tab bar and the page. */
  readonly node = new FocusNode('tv_shell')
  readonly tabBar = new FocusNode('tv_tab_bar')
  readonly tabs = tvSections.map((_, index) => new FocusNode(`tv_tab_${index}`))
  readonly pages = tvSections.map((_, index) => new FocusNode(`tv_page_${index}`))
  /** Value of `selectionCounter` when each section was last entered; 0 after the focus has returned to the tab bar. */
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

  /** Opens a section and moves the focus into its page. */
  selectShellSection(index: number) {
    // Comes first, because it restores the last focus within the page, and the screen may then choose another element.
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

  /** Shows a section but keeps the focus in the tab bar. */
  selectShellSectionKeepFocus(index: number) {
    this.show(index)
    this.tabs[index]!.focus()
  }

  focusTopNavigation() {
    this.#suppressNextBack = false
    this.navFocused = true
    // Keeps a page that is still loading from taking the focus.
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

  /**
   * Cancels `suppressNextBackPress`. Called when Back has closed a page above the shell: that was the press to ignore,
   * so the shell handles the next one as usual.
   */
  forgetSuppressedBack() {
    this.#suppressNextBack = false
  }

  /**
   * Handles Back: moves the focus from the page to the tab bar. Returns true if the focus was already there, so that
   * the caller can ask whether to leave the player.
   */
  onBack(): boolean {
    if (this.#suppressNextBack) this.#suppressNextBack = false
    else if (this.navFocused) return true
    else this.focusTopNavigation()
    return false
  }

  /**
   * Updates `navFocused` when the focus enters or leaves the tab bar. Waits for a frame, because nothing has the focus
   * while it moves from one tab to another.
   */
  onTabBarFocusMoved() {
    requestAnimationFrame(() => runInAction(() => (this.navFocused = this.tabBar.containsFocus)))
  }

  private show(index: number) {
    this.currentIndex = index
    this.#place.section = tvSections[index]!.id
    if (!this.visitedSections.has(index)) this.visitedSections = new Set([...this.visitedSections, index])
  }
}

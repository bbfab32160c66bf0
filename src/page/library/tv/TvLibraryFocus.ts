import { action, makeObservable, observable, reaction, when } from 'mobx'
import type { StreamItem } from '../../../core/catalog'
import { FocusNode, FocusNodePool, hasMovedOn } from '../../ui/focus'
import type { GroupPanelNodes } from '../groups/TvGroupPanel'
import { type TvLibraryState, tvBrowsePanels } from './TvLibraryState'

/** The area that has the focus, or had it last. Only series have `seasons` and `episodes`. */
export type TvFocusZone = 'sidebar' | 'toolbar' | 'grid' | 'preview' | 'seasons' | 'episodes'

const modeLabels = { allGroups: 'all', favoriteGroups: 'my', favorites: 'fav', recents: 'recent' }

/** The focus nodes of a TV catalog screen, and the navigation between them. */
export class TvLibraryFocus implements GroupPanelNodes {
  zone: TvFocusZone = 'grid'
  /** In the order of `tvBrowsePanels`. */
  readonly modes: readonly FocusNode[]
  readonly search: FocusNode
  readonly groups: FocusNode
  readonly groupSearch: FocusNode
  readonly groupRows: FocusNodePool
  readonly grid: FocusNode
  readonly cells: FocusNodePool
  /** The panel about the focused item. */
  readonly preview: FocusNode
  /** Tiles in the panel, one for each version of the item. */
  readonly versions: FocusNodePool
  /** The button in the message shown when there are no items, for example to retry. */
  readonly emptyAction: FocusNode
  /** Set by the panel next to the grid, to focus its default element. */
  enterPanel: () => void = () => this.preview.focus()
  readonly #screen: TvLibraryState

  constructor(screen: TvLibraryState) {
    const { label, poolLabel } = screen.traits
    this.#screen = screen
    this.modes = tvBrowsePanels.map(panel => new FocusNode(`${label}_mode_${modeLabels[panel]}`))
    this.search = new FocusNode(`${label}_search`)
    this.groups = new FocusNode(`${label}_cat`)
    this.groupSearch = new FocusNode(`${label}_cat_filter`)
    this.groupRows = new FocusNodePool(`${poolLabel}_cat`)
    this.grid = new FocusNode(`${label}_grid`)
    this.cells = new FocusNodePool(`${poolLabel}_grid`)
    this.preview = new FocusNode(`${label}_preview`)
    this.versions = new FocusNodePool(`${poolLabel}_var`)
    this.emptyAction = new FocusNode(`${label}_empty`)
    makeObservable(this, { zone: observable, enterZone: action })
  }

  /**
   * Moves the focus along with the mode if the screen changes the mode itself, for example to restore the last group.
   */
  follow(): () => void {
    const isOnModes = () => this.modes.some(({ hasFocus }) => hasFocus)
    return reaction(
      () => this.#screen.panel,
      () => isOnModes() && this.focusModeToolbar(),
    )
  }

  enterZone(zone: TvFocusZone) {
    this.zone = zone
    if (zone !== 'toolbar') this.#screen.stay()
  }

  readonly focusModeToolbar = () => {
    this.modes[tvBrowsePanels.indexOf(this.#screen.panel)]!.focus()
  }

  readonly focusPanel = () => this.enterPanel()

  /**
   * Focuses the current group or, if it isn't listed, the first one. Focuses the group search if no groups are listed,
   * and the button of the current mode if the mode has no groups.
   */
  focusGroupsPanel() {
    const { showsGroups, groupNames, group } = this.#screen
    if (!showsGroups) return this.focusModeToolbar()
    if (groupNames.length === 0) return this.groupSearch.focus()
    this.groupRows.nodeAt(Math.max(0, groupNames.indexOf(group))).focus()
  }

  /**
   * Focuses a cell, by default the selected one. Without items, focuses the button shown instead or the current mode.
   */
  focusGrid(index = this.#screen.index) {
    const last = this.#screen.items.length - 1
    if (last >= 0) this.cells.nodeAt(Math.min(index, last)).focus()
    else if (this.emptyAction.canFocus) this.emptyAction.focus()
    else this.focusModeToolbar()
  }

  /**
   * Focuses the item's cell, which may have moved while the item was being watched, unless the viewer has already
   * pressed another key or clicked something.
   */
  focusItem(item: StreamItem) {
    if (hasMovedOn()) return
    const index = this.#screen.indexOf(item)
    this.focusGrid(index < 0 ? undefined : index)
  }

  /** Focuses the first of the requested items as soon as they load, unless the viewer has moved on by then. */
  async focusFirstResult(whenEmpty = this.focusModeToolbar) {
    const place = document.activeElement
    await when(() => this.#screen.isSettled)
    if (place !== document.activeElement && document.activeElement !== document.body) return
    if (this.#screen.items.length > 0) this.focusGrid(0)
    else whenEmpty()
  }
}

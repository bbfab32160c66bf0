import { compareStructural, computed, makeAutoObservable, observableRef, reaction, runInAction } from 'mobx'
import { type ContentKind, type StreamItem, streamItemKey, streamItemKeys } from '../../../core/catalog'
import { type Clock, SingleTimer, systemClock } from '../../../core/clock'
import { namesApart } from '../../../core/titles/shownTitle'
import type { DataApi } from '../../../device/api'
import { allGroups, type CatalogSection, type SectionFilter } from '../../data/CatalogSection'
import type { CatalogState } from '../../data/CatalogState'
import type { ListPlace } from '../../ui/lists'
import { isKeyHeld } from '../../ui/motion/heldKey'
import { CatalogGroups } from '../groups/CatalogGroups'
import type { GroupFilterDialogs } from '../groups/GroupFilterState'
import { groupFilterDialogs } from '../groups/groupFilterDialogs'
import { type FoldedItems, groupChannelVariants } from './groupChannelVariants'
import { type TvLibraryTraits, tvLibraryTraits } from './tvLibraryTraits'
import { WatchMarks } from './WatchMarks'

/** The modes above the grid. The first two also show a column of groups beside it. */
export const tvBrowsePanels = ['allGroups', 'favoriteGroups', 'favorites', 'recents'] as const
export type TvBrowsePanel = (typeof tvBrowsePanels)[number]

export interface TvLibraryServices {
  catalog: CatalogState
  data: DataApi
  clock?: Clock
}

const isGroupPanel = (panel: TvBrowsePanel): panel is 'allGroups' | 'favoriteGroups' =>
  panel === 'allGroups' || panel === 'favoriteGroups'

/** Steps closer together than this count as scrolling through the grid. */
const runMs = 200

const noVersions: FoldedItems['versions'] = new Map()

/** What a TV library screen shows: mode, group, search, and the item described in the panel beside the grid. */
export class TvLibraryState {
  readonly kind: ContentKind
  readonly traits: TvLibraryTraits
  readonly groups: CatalogGroups
  readonly marks: WatchMarks
  panel: TvBrowsePanel = 'allGroups'
  /** The selected group. Only relevant in modes that show groups. */
  group = allGroups
  search = ''
  /** True once the group used last time has been restored, or the viewer has selected something before that. */
  isRestored = false
  private place = { subject: '', index: 0, isOpened: false }
  private version?: StreamItem = undefined
  readonly #catalog: CatalogState
  readonly #data: DataApi
  readonly #clock: Clock
  readonly #rest: SingleTimer
  #placeInGrid: ListPlace = { firstInSight: 0 }
  #lastStep = { index: 0, time: 0 }
  #beforePass?: Pick<TvLibraryState, 'panel' | 'group' | 'search'> = undefined
  /** True while `group` was restored or guessed, not chosen by the viewer. */
  #isGuess = false

  constructor(
    kind: ContentKind,
    { catalog, data, clock = systemClock }: TvLibraryServices,
    dialogs: GroupFilterDialogs = groupFilterDialogs,
  ) {
    this.kind = kind
    this.traits = tvLibraryTraits[kind]
    this.#catalog = catalog
    this.#data = data
    this.#clock = clock
    this.#rest = new SingleTimer(clock)
    this.groups = new CatalogGroups(kind, catalog, dialogs)
    this.marks = new WatchMarks(kind, catalog, data)
    makeAutoObservable<this, 'place' | 'version'>(
      this,
      {
        kind: false,
        traits: false,
        groups: false,
        marks: false,
        follow: false,
        nameOf: false,
        place: observableRef,
        version: observableRef,
      },
      { autoBind: true },
    )
  }

  get section(): CatalogSection {
    return this.#catalog.sections[this.kind]
  }

  get showsGroups(): boolean {
    return isGroupPanel(this.panel)
  }

  get isSearching(): boolean {
    return this.search.trim() !== ''
  }

  /** True while the grid shows the recently watched items. A search in that mode covers all items instead. */
  get showsRecents(): boolean {
    return this.panel === 'recents' && !this.isSearching
  }

  get showsEverything(): boolean {
    return this.showsGroups && this.group === allGroups && !this.isSearching
  }

  /** True if the group panel has rows, or a search or filter that may be hiding them. */
  get hasGroupRows(): boolean {
    const { include, exclude } = this.groups.filter.patterns
    return (
      this.showsGroups &&
      this.groupNames.length + this.groups.search.length + include.length + exclude.length > 0
    )
  }

  /** The groups to list beside the grid, after search and filter. */
  get groupNames(): readonly string[] {
    const { found } = this.groups
    return this.panel === 'favoriteGroups' ? found.filter(name => this.groups.isFavorite(name)) : found
  }

  get items(): readonly StreamItem[] {
    return this.folded.items
  }

  /**
   * The name to show for an item. Films and series with the same name are distinguished, for example by year. Observers
   * re-render only when the name changes.
   */
  nameOf(item: StreamItem): string {
    return computed(() => this.names(item)).get()
  }

  /** The items to show, with every version listed separately. */
  get listed(): readonly StreamItem[] {
    return this.showsRecents ? this.#catalog.recents[this.kind] : this.section.items
  }

  /** True once the requested items have loaded or failed to load. Until then, `items` are the previous ones. */
  get isSettled(): boolean {
    const { wanted, section } = this
    if (!this.isRestored) return false
    if (!wanted || this.#catalog.activeProviderId === undefined) return true
    return (section.isLoaded || section.hasFailed) && compareStructural(section.filter, wanted)
  }

  /** Identifies the content: when it changes, the grid starts at the top. */
  get subject(): string {
    const { activeProviderId } = this.#catalog
    return this.showsRecents ? 'recents' : JSON.stringify([activeProviderId, this.section.shownFilter])
  }

  /** Index of the selected cell: the last one the focus rested on, or 0 after the content has changed. */
  get index(): number {
    const index = this.place.subject === this.subject ? this.place.index : 0
    return Math.max(0, Math.min(index, this.items.length - 1))
  }

  /** What the panel beside the grid describes: the focused item, or one of its versions. */
  get selected(): StreamItem | undefined {
    const { version, versions } = this
    return version && versions.includes(version) ? version : this.items[this.index]
  }

  /** True after a first OK on the selected film or series: another OK on its tile may then open its page. */
  get isOpened(): boolean {
    return this.place.subject === this.subject && this.place.isOpened
  }

  /** All versions of the selected item, if there are several. */
  get versions(): readonly StreamItem[] {
    const item = this.items[this.index]
    return (item && this.folded.versions.get(item)) ?? []
  }

  /** Keeps the screen in step with the catalog until the returned function is called. */
  follow(): () => void {
    const stops = [
      this.section.follow(() => this.wanted),
      this.marks.follow(),
      reaction(() => this.#catalog.activeProviderId, this.endSearch),
      // Selects another group if the current one no longer exists, is hidden by the filter or, in the mode for
      // favourite groups, is no longer a favourite.
      reaction(
        () => this.showsGroups && this.isGroupGone,
        isGone => isGone && this.restoreGroupSelection(),
      ),
      () => this.#rest.stop(),
    ]
    void this.restoreLastGroup()
    return () => {
      for (const stop of stops) stop()
    }
  }

  /**
   * Called when the window changes to the phone or tablet layout. Saves the current view, so that the new layout's
   * screen opens with it.
   */
  leave() {
    const { panel, group, search } = this
    const { firstInSight: index } = this.#placeInGrid
    this.section.leavePlace({ view: isGroupPanel(panel) ? 'groups' : panel, group, search, index })
  }

  /**
   * Returns the position of a new grid, which updates it as the viewer scrolls. The grid starts at the selected cell; in
   * new content, that is the first one.
   */
  beginGrid(): ListPlace {
    this.#placeInGrid = { firstInSight: this.index }
    return this.#placeInGrid
  }

  /** Switches to a mode and ends the search, even if the mode is already selected. */
  selectBrowsePanel(panel: TvBrowsePanel) {
    this.isRestored = true
    this.search = ''
    if (panel === this.panel) return
    this.panel = panel
    this.groups.setSearch('')
    if (this.showsGroups) this.restoreGroupSelection()
    else this.group = allGroups
  }

  /** Selects the focused mode. `endPass` undoes this if the focus was only on its way to the search. */
  passBrowsePanel(panel: TvBrowsePanel) {
    this.isRestored = true
    if (panel === this.panel) return
    const { group, search } = this
    this.#beforePass ??= { panel: this.panel, group, search }
    this.selectBrowsePanel(panel)
  }

  /**
   * Called when the focus reaches the search. Restores what was shown before the focus passed through the modes,
   * because the search applies to that.
   */
  endPass() {
    Object.assign(this, this.#beforePass)
    this.stay()
  }

  /**
   * Keeps the current mode, for example because the viewer has entered its content: `endPass` no longer restores what
   * was shown before.
   */
  stay() {
    this.#beforePass = undefined
  }

  selectGroup(name: string) {
    this.isRestored = true
    this.#isGuess = false
    this.search = ''
    this.group = name
    if (name === allGroups || this.#catalog.preferences[this.traits.lastGroup] === name) return
    void this.#catalog.updateUserPreferences({ [this.traits.lastGroup]: name })
  }

  showEverything() {
    this.panel = 'allGroups'
    this.selectGroup(allGroups)
  }

  /** Shows a group: among the favourites if it is one, otherwise among all groups. */
  openGroup(name: string) {
    this.panel = this.groups.isFavorite(name) ? 'favoriteGroups' : 'allGroups'
    this.groups.setSearch('')
    this.selectGroup(name)
  }

  /** Searches the items. An empty text ends the search and shows the previous content again. */
  applySearch(text: string) {
    this.isRestored = true
    this.search = text
  }

  /** Ends all searches when another provider is chosen, because they were meant for the previous one. */
  private endSearch() {
    this.search = ''
    this.groups.setSearch('')
    this.stay()
  }

  /** Selects the focused cell. While scrolling, the panel keeps its content until the focus rests. */
  focusCell(index: number) {
    const time = this.#clock.now()
    const isRunning = isKeyHeld() || time - this.#lastStep.time < runMs
    this.#lastStep = { index, time }
    if (isRunning) this.#awaitRest(index)
    else this.selectCell(index)
  }

  /**
   * Selects the cell 200 ms after the last step. Keeps waiting while a key is held, because on slow machines more than
   * 200 ms may pass between two steps.
   */
  #awaitRest(index: number) {
    this.#rest.start(runMs, () => (isKeyHeld() ? this.#awaitRest(index) : this.selectCell(index)))
  }

  /**
   * Called before a key moves the focus out of the grid. If the viewer was still scrolling, immediately selects the
   * last cell reached. Otherwise, the selection would change after the focus has left.
   */
  endRun() {
    if (this.#rest.isRunning) this.selectCell(this.#lastStep.index)
  }

  /** Selects a cell without waiting for the focus to rest. */
  selectCell(index: number) {
    this.#rest.stop()
    const { subject } = this
    this.version = undefined
    if (this.place.subject === subject && this.place.index === index) return
    this.place = { subject, index, isOpened: false }
  }

  open() {
    this.place = { ...this.place, isOpened: true }
  }

  /** After this, OK on the same tile moves the focus to its panel again. */
  close() {
    this.place = { ...this.place, isOpened: false }
  }

  selectVersion(item: StreamItem) {
    this.version = item
  }

  /** The item's current index, which may have changed while it was being watched; -1 if it is no longer shown. */
  indexOf(item: StreamItem): number {
    const key = streamItemKey(item)
    return this.items.findIndex(other => streamItemKey(other) === key)
  }

  /**
   * Removes the item from the list of recently watched items. To do so, deletes its watch history for the provider that
   * it belongs to, including the position to resume from.
   */
  async removeFromRecents(item: StreamItem) {
    const providerId = item.providerId ?? this.#catalog.activeProviderId
    if (providerId === undefined) return
    for (const key of streamItemKeys(item)) await this.#data.deleteWatchHistoryForStream(key, providerId)
    await this.#catalog.scheduleRecentWatchCacheSync()
  }

  private get names() {
    return namesApart(this.items)
  }

  private get folded(): FoldedItems {
    const search = this.showsRecents ? '' : this.section.shownFilter.search
    return search ? groupChannelVariants(this.listed, search) : { items: this.listed, versions: noVersions }
  }

  /**
   * The items that the section should load. Undefined for recently watched items, which need no request, and until the
   * last group is restored, so that no page is loaded unnecessarily.
   */
  private get wanted(): SectionFilter | undefined {
    if (!this.isRestored || this.showsRecents) return undefined
    const favoritesOnly = this.panel === 'favorites'
    const search = this.search.trim()
    return { group: search || !this.showsGroups ? allGroups : this.group, search, favoritesOnly }
  }

  private get isGroupGone(): boolean {
    const { group, panel, groups } = this
    if (group === allGroups || !this.#catalog.overview.isLoaded) return false
    return !groups.names.includes(group) || (panel === 'favoriteGroups' && !groups.isFavorite(group))
  }

  /**
   * Keeps the group if the current mode lists it. Otherwise selects the first favourite in the mode for favourite
   * groups, or if the viewer hasn't chosen a group yet. In all other cases, or without favourites, selects all groups.
   */
  private restoreGroupSelection() {
    const { groups, panel } = this
    if (!this.isGroupGone && (panel === 'allGroups' || this.group !== allGroups)) return
    const favorite = groups.favorites[0]
    // The restored group no longer exists: the first favourite group is the next best guess.
    if (this.#isGuess && favorite) this.openGroup(favorite)
    else this.selectGroup((panel === 'favoriteGroups' && favorite) || allGroups)
  }

  /**
   * If the window has just changed from the phone or tablet layout, continues where that screen left off. Otherwise
   * opens the group used last time or, if there is none or the filter hides it, the first favourite group. If that
   * group no longer exists, `follow` selects another one.
   */
  private async restoreLastGroup() {
    const left = this.section.takeLeftPlace()
    if (left) {
      if (left.view !== 'groups') this.selectBrowsePanel(left.view)
      else if (left.group === allGroups) this.showEverything()
      else this.openGroup(left.group)
      this.applySearch(left.search)
      return this.selectCell(left.index)
    }
    await this.#catalog.initialSyncDone
    runInAction(() => {
      if (this.isRestored) return
      const last = this.#catalog.preferences[this.traits.lastGroup]
      const isOffered = last !== '' && this.groups.filter.groupPassesFilter(last)
      const group = isOffered ? last : this.groups.favorites[0]
      if (group) this.openGroup(group)
      this.isRestored = true
      this.#isGuess = true
    })
  }
}

import { compareStructural, computed, makeAutoObservable, observableRef, reaction, runInAction } from 'mobx'
import { type ContentKind, type StreamItem, streamItemKey, streamItemKeys } from '../../../core/catalog'
import { type Clock, SingleTimer, systemClock } from '../../../core/clock'
import { namesApart } from '../../../core/titles/shownTitle'
import type { DataApi } from '../../../device/api'
import { allGroups, type CatalogSection, type SectionFilter } from '../../data/CatalogSection'
import type { CatalogState } from '../../data/CatalogState'
import { isKeyHeld } from '../../ui/motion/heldKey'
import { CatalogGroups } from '../groups/CatalogGroups'
import type { GroupFilterDialogs } from '../groups/GroupFilterState'
import { groupFilterDialogs } from '../groups/groupFilterDialogs'
import { type FoldedItems, groupChannelVariants } from './groupChannelVariants'
import { type TvLibraryTraits, tvLibraryTraits } from './tvLibraryTraits'
import { WatchMarks } from './WatchMarks'

/** The modes above the grid. The first two show the groups beside it. */
export const tvBrowsePanels = ['allGroups', 'favoriteGroups', 'favorites', 'recents'] as const
export type TvBrowsePanel = (typeof tvBrowsePanels)[number]

export interface TvLibraryServices {
  catalog: CatalogState
  data: DataApi
  clock?: Clock
}

const isGroupPanel = (panel: TvBrowsePanel): panel is 'allGroups' | 'favoriteGroups' =>
  panel === 'allGroups' || panel === 'favoriteGroups'

/** Steps that follow each other faster belong to one run through the grid. */
const runMs = 200

const noVersions: FoldedItems['versions'] = new Map()

/** What the TV screen of one kind shows: mode, group, search, and the item that the panel beside the grid is about. */
export class TvLibraryState {
  readonly kind: ContentKind
  readonly traits: TvLibraryTraits
  readonly groups: CatalogGroups
  readonly marks: WatchMarks
  panel: TvBrowsePanel = 'allGroups'
  /** Counts only while groups are shown. */
  group = allGroups
  search = ''
  /** The group of the last time has been found again, or the viewer has gone elsewhere. */
  isRestored = false
  private place = { subject: '', index: 0, isOpened: false }
  private version?: StreamItem = undefined
  readonly #catalog: CatalogState
  readonly #data: DataApi
  readonly #clock: Clock
  readonly #rest: SingleTimer
  #lastStep = { index: 0, time: 0 }
  #beforePass?: Pick<TvLibraryState, 'panel' | 'group' | 'search'> = undefined
  /** The group was chosen by the screen itself. */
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

  /** A search from there covers everything. */
  get showsRecents(): boolean {
    return this.panel === 'recents' && !this.isSearching
  }

  get showsEverything(): boolean {
    return this.showsGroups && this.group === allGroups && !this.isSearching
  }

  /** There are groups to go to, or what hides them can be undone. */
  get hasGroupRows(): boolean {
    const { include, exclude } = this.groups.filter.patterns
    return (
      this.showsGroups &&
      this.groupNames.length + this.groups.search.length + include.length + exclude.length > 0
    )
  }

  /** The rows beside the grid. */
  get groupNames(): readonly string[] {
    const { found } = this.groups
    return this.panel === 'favoriteGroups' ? found.filter(name => this.groups.isFavorite(name)) : found
  }

  get items(): readonly StreamItem[] {
    return this.folded.items
  }

  /** What an item is called beside the others. An observer redraws only when that changes. */
  nameOf(item: StreamItem): string {
    return computed(() => this.names(item)).get()
  }

  /** All versions one by one. */
  get listed(): readonly StreamItem[] {
    return this.showsRecents ? this.#catalog.recents[this.kind] : this.section.items
  }

  /** What was asked for is there, or couldn't be had. Until then the items are those of before. */
  get isSettled(): boolean {
    const { wanted, section } = this
    if (!this.isRestored) return false
    if (!wanted || this.#catalog.activeProviderId === undefined) return true
    return (section.isLoaded || section.hasFailed) && compareStructural(section.filter, wanted)
  }

  /** Another subject is another grid, which begins at its top. */
  get subject(): string {
    const { activeProviderId } = this.#catalog
    return this.showsRecents ? 'recents' : JSON.stringify([activeProviderId, this.section.shownFilter])
  }

  /** The cell that the viewer was on last. */
  get index(): number {
    const index = this.place.subject === this.subject ? this.place.index : 0
    return Math.max(0, Math.min(index, this.items.length - 1))
  }

  /** What the panel beside the grid is about: the item under the focus, or one of its versions. */
  get selected(): StreamItem | undefined {
    const { version, versions } = this
    return version && versions.includes(version) ? version : this.items[this.index]
  }

  /** The first OK on the selected item has led to what the panel tells of it. */
  get isOpened(): boolean {
    return this.place.subject === this.subject && this.place.isOpened
  }

  /** All of the selected item, when there are several. */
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
      // A group may go with a new group filter, with new items or as a favourite.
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

  /** The screen of a tablet or phone takes its place. */
  leave() {
    const { panel, group, search } = this
    this.section.leavePlace({ view: isGroupPanel(panel) ? 'groups' : panel, group, search })
  }

  /** Chosen again it ends a search there. */
  selectBrowsePanel(panel: TvBrowsePanel) {
    this.isRestored = true
    this.search = ''
    if (panel === this.panel) return
    this.panel = panel
    this.groups.setSearch('')
    if (this.showsGroups) this.restoreGroupSelection()
    else this.group = allGroups
  }

  /** The focus has come to a mode, perhaps only on its way to the search. */
  passBrowsePanel(panel: TvBrowsePanel) {
    this.isRestored = true
    if (panel === this.panel) return
    const { group, search } = this
    this.#beforePass ??= { panel: this.panel, group, search }
    this.selectBrowsePanel(panel)
  }

  /** The search stands behind all modes. It is for what was shown before the way there. */
  endPass() {
    Object.assign(this, this.#beforePass)
    this.stay()
  }

  /** The viewer has gone into what the mode shows. */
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

  /** A group of channels that was chosen elsewhere, in the player. */
  openGroup(name: string) {
    this.panel = this.groups.isFavorite(name) ? 'favoriteGroups' : 'allGroups'
    this.groups.setSearch('')
    this.selectGroup(name)
  }

  /** Without a text the screen shows again what it showed before. */
  applySearch(text: string) {
    this.isRestored = true
    this.search = text
  }

  /** Another list was chosen: what was looked for is gone with the one before. */
  private endSearch() {
    this.search = ''
    this.groups.setSearch('')
    this.stay()
  }

  /** The focus has come to a cell. Who runs through the grid sees the panel change when the focus rests. */
  focusCell(index: number) {
    const time = this.#clock.now()
    const isRunning = isKeyHeld() || time - this.#lastStep.time < runMs
    this.#lastStep = { index, time }
    if (isRunning) this.#awaitRest(index)
    else this.selectCell(index)
  }

  /** On a slow machine a held key comes seldom, and is still on its way. */
  #awaitRest(index: number) {
    this.#rest.start(runMs, () => (isKeyHeld() ? this.#awaitRest(index) : this.selectCell(index)))
  }

  /** Whoever leaves the grid in a run still means its last cell, and nothing comes after what is chosen next. */
  endRun() {
    if (this.#rest.isRunning) this.selectCell(this.#lastStep.index)
  }

  /** At once, because the viewer wants to do something with it. */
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

  selectVersion(item: StreamItem) {
    this.version = item
  }

  /** Where an item stands now; it may have moved while it was watched. */
  indexOf(item: StreamItem): number {
    const key = streamItemKey(item)
    return this.items.findIndex(other => streamItemKey(other) === key)
  }

  /** Forgets that the item was watched, in the list that it belongs to. */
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
    const isFound = !this.showsRecents && this.section.shownFilter.search !== ''
    return isFound ? groupChannelVariants(this.listed) : { items: this.listed, versions: noVersions }
  }

  /** What the section is to load. Nothing until the last group is known: its first page would be for nothing. */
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

  /** Keeps the group, if the mode has it; else the first of the user's favourites, or everything. */
  private restoreGroupSelection() {
    const { groups, panel } = this
    if (!this.isGroupGone && (panel === 'allGroups' || this.group !== allGroups)) return
    const favorite = groups.favorites[0]
    // What was shown last time is gone: the favourites are the next best guess.
    if (this.#isGuess && favorite) this.openGroup(favorite)
    else this.selectGroup((panel === 'favoriteGroups' && favorite) || allGroups)
  }

  /** Shows the group of the last time at once; whether it is still there turns out soon. */
  private async restoreLastGroup() {
    const left = this.section.takeLeftPlace()
    if (left) {
      if (left.view !== 'groups') this.selectBrowsePanel(left.view)
      else if (left.group === allGroups) this.showEverything()
      else this.openGroup(left.group)
      return this.applySearch(left.search)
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

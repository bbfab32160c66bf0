import { makeAutoObservable, observableRef, reaction } from 'mobx'
import { type StreamItem, streamItemKey } from '../../../core/catalogue'
import { openTitleDetails } from '../../details/openTitleDetails'
import type { FocusNode } from '../../ui/focus'
import { animateScrollTo, curves } from '../../ui/motion'
import type { AppObjects } from '../../window/AppObjects'
import { usesLandscapeLayout, windowLayout } from '../../window/layout'
import type { CatalogueScreenState } from './CatalogueScreenState'

/** The film or series of which a panel tells more, and what a tap on one does. */
export class LibraryChoice {
  item?: StreamItem = undefined
  readonly #app: AppObjects
  readonly #screen: CatalogueScreenState

  constructor(app: AppObjects, screen: CatalogueScreenState) {
    this.#app = app
    this.#screen = screen
    makeAutoObservable(this, { item: observableRef, follow: false }, { autoBind: true })
  }

  /** Another tab or another list is another subject. */
  follow(): () => void {
    return reaction(
      () => [this.#screen.view === 'groups', this.#screen.view, this.#app.catalog.activeProviderId] as const,
      ([showsGroups, , providerId], [, , previousId]) => {
        if (!showsGroups || providerId !== previousId) this.close()
      },
    )
  }

  isChosen(item: StreamItem): boolean {
    return this.item !== undefined && streamItemKey(this.item) === streamItemKey(item)
  }

  /** Phones have no panel beside the favourites and the recently watched: there a title opens at once. */
  tap(item: StreamItem, tile: FocusNode) {
    const showsPanel = usesLandscapeLayout(windowLayout.layout) || this.#screen.view === 'groups'
    if (!showsPanel) return this.openDetails(item, { goOn: this.#screen.view === 'recents' })
    if (!this.item) makeRoom(tile.element?.closest(`[data-focus=${this.#screen.kind}_list]`))
    this.item = item
  }

  openDetails(item: StreamItem, options = {}) {
    void openTitleDetails(this.#app, item, options)
  }

  close() {
    this.item = undefined
  }
}

/** The panel takes part of the list: what was tapped goes up a little, so that it stays in sight. */
function makeRoom(list: Element | null | undefined) {
  if (!list) return
  setTimeout(() => {
    animateScrollTo(list, { top: list.scrollTop + 76.5 }, { ms: 420, curve: curves.easeOutCubic })
  }, 90)
}

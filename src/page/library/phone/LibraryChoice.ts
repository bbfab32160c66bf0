import { makeAutoObservable, observableRef, reaction } from 'mobx'
import { type StreamItem, streamItemKey } from '../../../core/catalog'
import { openTitleDetails } from '../../details/openTitleDetails'
import type { FocusNode } from '../../ui/focus'
import { curves, keepVisible } from '../../ui/motion'
import type { AppObjects } from '../../window/AppObjects'
import { usesLandscapeLayout, windowLayout } from '../../window/layout'
import type { CatalogScreenState } from './CatalogScreenState'

/** The film or series of which a panel tells more, and what a tap on one does. */
export class LibraryChoice {
  item?: StreamItem = undefined
  readonly #app: AppObjects
  readonly #screen: CatalogScreenState

  constructor(app: AppObjects, screen: CatalogScreenState) {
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
    const isBesideList = usesLandscapeLayout(windowLayout.layout)
    if (!isBesideList && this.#screen.view !== 'groups')
      return this.openDetails(item, { goOn: this.#screen.view === 'recents' })
    if (!isBesideList && !this.item) keepInSight(tile)
    this.item = item
  }

  openDetails(item: StreamItem, options = {}) {
    void openTitleDetails(item, options)
  }

  close() {
    this.item = undefined
  }
}

/** The panel takes the place of some tiles. The one that was tapped goes up, if it has to. */
function keepInSight(tile: FocusNode) {
  const motion = { ms: 300, curve: curves.easeOutCubic }
  setTimeout(() => tile.element && keepVisible(tile.element, motion), 300)
}

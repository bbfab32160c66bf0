import { makeAutoObservable, observableRef, reaction } from 'mobx'
import { type StreamItem, streamItemKey } from '../../../core/catalog'
import { openTitleDetails } from '../../details/openTitleDetails'
import type { FocusNode } from '../../ui/focus'
import { isMovedByKeys } from '../../ui/focus/dispatch'
import { curves, keepVisible } from '../../ui/motion'
import type { AppObjects } from '../../window/AppObjects'
import { usesLandscapeLayout, windowLayout } from '../../window/layout'
import type { CatalogScreenState } from './CatalogScreenState'

/** The chosen film or series, which a panel describes, and what a tap on a tile does. */
export class LibraryChoice {
  item?: StreamItem = undefined
  readonly #app: Pick<AppObjects, 'catalog'>
  readonly #screen: CatalogScreenState

  constructor(app: Pick<AppObjects, 'catalog'>, screen: CatalogScreenState) {
    this.#app = app
    this.#screen = screen
    makeAutoObservable(this, { item: observableRef, follow: false }, { autoBind: true })
  }

  /**
   * Closes the panel when the user opens the favourites or recently watched items, or chooses another provider. Keeps
   * the chosen title up to date after an import.
   */
  follow(): () => void {
    const { catalog } = this.#app
    const stops = [
      reaction(
        () => [this.#screen.view === 'groups', this.#screen.view, catalog.activeProviderId] as const,
        ([showsGroups, , providerId], [, , previousId]) => {
          if (!showsGroups || providerId !== previousId) this.close()
        },
      ),
      catalog.followItem(
        () => this.item,
        today => {
          this.item = today
        },
      ),
    ]
    return () => {
      for (const stop of stops) stop()
    }
  }

  isChosen(item: StreamItem): boolean {
    return this.item !== undefined && streamItemKey(this.item) === streamItemKey(item)
  }

  /**
   * Shows a title in the panel. On phones, and on tablets in portrait, favourites and recently watched titles open
   * their page instead. So does Enter on a title that is already in the panel: below a long list, the arrows can't reach
   * the panel's buttons.
   */
  tap(item: StreamItem, tile: FocusNode) {
    const isBesideList = usesLandscapeLayout(windowLayout.layout)
    if (!isBesideList && this.#screen.view !== 'groups')
      return this.openDetails(item, { goOn: this.#screen.view === 'recents' })
    if (this.isChosen(item) && isMovedByKeys()) return this.openDetails(item)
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

/** Scrolls the tapped tile up if the panel would cover it. */
function keepInSight(tile: FocusNode) {
  const motion = { ms: 300, curve: curves.easeOutCubic }
  setTimeout(() => tile.element && keepVisible(tile.element, motion), 300)
}

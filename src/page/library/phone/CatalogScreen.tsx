import { observer } from 'mobx-react-lite'
import { type ReactNode, useEffect, useRef, useState } from 'react'
import type { ContentKind } from '../../../core/catalog'
import { FocusScope, onKeys } from '../../ui/focus'
import { TwoPaneLayout } from '../../ui/frame'
import type { TwoPaneMetrics } from '../../ui/frame/twoPaneMetrics'
import { ProgressRing } from '../../ui/states/ProgressRing'
import { useAppObjects } from '../../window/AppObjects'
import { useDeviceLayout, useFormLeft, usesLandscapeLayout } from '../../window/layout'
import { useSection } from '../../window/SectionScope'
import { AllGroupsOverlay } from '../groups/AllGroupsOverlay'
import { FavoriteGroupsOverlay } from '../groups/FavoriteGroupsOverlay'
import { CatalogHeader, hasTabsInHeader } from './CatalogHeader'
import { CatalogItems, type CatalogItemsProps } from './CatalogItems'
import styles from './CatalogScreen.module.css'
import { CatalogScreenState } from './CatalogScreenState'
import { CatalogTabs } from './CatalogTabs'
import { EdgePanel, type EdgePanelPlace } from './EdgePanel'

interface Props extends CatalogItemsProps {
  /** Tablets in landscape: the contents of the pane next to the list. */
  besideList: (metrics: TwoPaneMetrics) => ReactNode
  /**
   * Phones, and tablets in portrait: the panel about the chosen item, which slides in at an edge. If undefined, it
   * slides out.
   */
  chosenPanel?: ReactNode
  chosenPanelPlace: EdgePanelPlace
  /** Called for Back if neither the groups nor the search are open. */
  onBack?: () => void
}

/** The state of a catalog screen, kept in sync with the catalog while the screen is open. */
export function useCatalogScreen(kind: ContentKind): CatalogScreenState {
  const { catalog, device, imports, preferences } = useAppObjects()
  const section = useSection()
  const { data, search } = device
  const [screen] = useState(
    () => new CatalogScreenState(kind, { catalog, data, search, preferences, imports }),
  )
  useFormLeft(screen.leave)
  useEffect(() => screen.follow(() => section?.isShown ?? true), [screen, section])
  return screen
}

/**
 * The frame shared by the phone and tablet screens of channels, films and series: header with search, tabs, groups, the
 * list or grid, and space for the chosen item.
 */
export const CatalogScreen = observer((props: Props) => {
  const { screen } = props
  const { catalog } = useAppObjects()
  const { section, items, isRestored, showsRecents } = screen
  const isLoading = catalog.isSyncing || (!showsRecents && catalog.activeProvider && !section.isSettled)
  // Shows one progress ring until the first items arrive or it turns out that there are none. Later, the old items stay
  // visible while others load.
  const hasOpened = useRef(false)
  hasOpened.current ||= isRestored && (items.length > 0 || !isLoading)
  const isWaiting = !hasOpened.current
  return (
    <FocusScope
      open
      label={`${screen.kind}_screen`}
      className={styles.screen}
      onKey={onKeys({
        back: screen.openPanel ? screen.closePanel : screen.isSearchOpen ? screen.closeSearch : props.onBack,
      })}
    >
      <CatalogHeader screen={screen} />
      {isWaiting ? (
        <div className={styles.waiting}>
          <ProgressRing />
        </div>
      ) : (
        <div className={styles.body}>
          <CatalogBody {...props} />
          <AllGroupsOverlay screen={screen} />
          <FavoriteGroupsOverlay screen={screen} />
        </div>
      )}
    </FocusScope>
  )
})

const CatalogBody = observer((props: Props) => {
  const { screen, besideList, chosenPanel, chosenPanelPlace } = props
  if (usesLandscapeLayout(useDeviceLayout())) {
    return (
      <TwoPaneLayout
        padding={[12, 10, 12, 12]}
        left={besideList}
        right={metrics => (
          <div className={styles.column}>
            <CatalogTabs screen={screen} inPane />
            <CatalogItems {...props} showsList={screen.showsList} pane={metrics} />
          </div>
        )}
      />
    )
  }
  return (
    <EdgePanel place={chosenPanelPlace} content={chosenPanel}>
      <div className={styles.column}>
        {!hasTabsInHeader() && <CatalogTabs screen={screen} />}
        <CatalogItems {...props} showsList={false} />
      </div>
    </EdgePanel>
  )
})

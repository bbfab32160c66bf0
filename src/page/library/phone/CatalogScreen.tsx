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
  /** Tablets: what stands beside the list, in a pane of its own. */
  besideList: (metrics: TwoPaneMetrics) => ReactNode
  /** Phones: what slides in at an edge when something is chosen; nothing: it slides out. */
  chosenPanel?: ReactNode
  chosenPanelPlace: EdgePanelPlace
  /** When neither groups nor search are open. */
  onBack?: () => void
}

/** The state behind a catalog screen, in step with the catalog while the screen is there. */
export function useCatalogScreen(kind: ContentKind): CatalogScreenState {
  const { catalog, device, preferences } = useAppObjects()
  const section = useSection()
  const { data, search } = device
  const [screen] = useState(() => new CatalogScreenState(kind, { catalog, data, search, preferences }))
  useFormLeft(screen.leave)
  useEffect(() => screen.follow(() => section?.isShown ?? true), [screen, section])
  return screen
}

/**
 * The frame that the phone and tablet screens of channels, films and series share: header with search, tabs, groups,
 * the list or grid, and a place for what is chosen.
 */
export const CatalogScreen = observer((props: Props) => {
  const { screen } = props
  const { catalog } = useAppObjects()
  const { section, items, isRestored, showsRecents } = screen
  const isLoading = catalog.isSyncing || (!showsRecents && catalog.activeProvider && !section.isSettled)
  // One ring until there is something to see. Later what was there stays while other items come.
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

/*
 * Draws a row of four tabs from the state in `screen`, and in a pane also a switch between grid
 * and list. Nothing is stored here: a tap calls a method of `screen`, and the observers render
 * again when the values they read from it change. Those methods are handed over detached from
 * `screen`, so they have to work without being called on it.
 */
import { observer } from 'mobx-react-lite'
import { TvNavChip } from '../../ui/buttons'
import { FocusTarget } from '../../ui/focus'
import { Icon } from '../../ui/icons/Icon'
import type { IconName } from '../../ui/icons/icons'
import { CrossFade } from '../../ui/motion'
import { useDeviceLayout } from '../../window/layout'
import type { CatalogScreenState } from './CatalogScreenState'
import styles from './CatalogTabs.module.css'

interface Props {
  screen: CatalogScreenState
  /**
   * True on tablets in landscape, where the items share the screen with another pane. Adds a button that switches
   * between grid and list.
   */
  inPane?: boolean
}

/** Tabs that choose what a catalog screen shows. In narrow windows, only the first one has a label. */
export const CatalogTabs = observer(({ screen, inPane = false }: Props) => {
  const isWide = useDeviceLayout().width >= 760
  const { tab } = screen
  // A plain function rather than a component: a component created during each render would be a
  // new type every time, and React would remount the chips. At a width of 700, GRUPOS gets an
  // empty label but still passes its `name`.
  const chip = (name: string, icon: IconName, selected: boolean, onSelect: () => void) => (
    <div className={styles.tab}>
      <TvNavChip
        label={isWide || name === 'ALL' ? name : ''}
        name={name}
        icon={icon}
        selected={selected}
        showDot={name === 'GRUPOS'}
        onSelect={onSelect}
      />
    </div>
  )
  return (
    <div className={styles.tabs} data-wide={isWide || undefined} data-pane={inPane || undefined}>
      {chip('ALL', 'allGroups', tab === 'all', screen.openAllGroups)}
      {chip('GRUPOS', 'favoriteGroups', tab === 'groups', screen.openFavoriteGroups)}
      {chip('FAVORITOS', 'starred', tab === 'favorites', screen.openFavorites)}
      {chip('ULTIMO VISTO', 'recents', tab === 'recents', screen.toggleRecents)}
      {inPane && <ViewSwitch screen={screen} />}
    </div>
  )
})

const ViewSwitch = observer(({ screen }: { screen: CatalogScreenState }) => {
  // The text names the current view, while the icon and the tooltip show the one a tap leads to.
  const { showsList, traits, toggleListView } = screen
  const tooltip = showsList ? 'Ver en cuadrícula' : 'Ver en lista'
  return (
    <div className={styles.view}>
      {traits.namesViewMode && (
        <CrossFade id={showsList} className={styles.mode}>
          {showsList ? 'LISTA' : 'GRID'}
        </CrossFade>
      )}
      <FocusTarget
        label="view_switch"
        onSelect={toggleListView}
        className={styles.switch}
        aria-label={tooltip}
        title={tooltip}
      >
        <Icon name={showsList ? 'allGroups' : 'rows'} size={20} />
      </FocusTarget>
    </div>
  )
})

/*
 * Draws four tabs that show and change the `tab` of `screen`, and in a pane also a switch between
 * grid and list. The selection lives in `screen` alone, so a tap calls one of its methods and the
 * changed value comes back through the observers. The tabs get their names whatever the width; a
 * wide window or a pane is passed on as a data attribute of the row.
 */
import { observer } from 'mobx-react-lite'
import { FocusTarget } from '../../ui/focus'
import { hapticSelection } from '../../ui/haptics'
import { Icon } from '../../ui/icons/Icon'
import type { IconName } from '../../ui/icons/icons'
import { CrossFade } from '../../ui/motion'
import { useDeviceLayout } from '../../window/layout'
import type { CatalogueScreenState } from './CatalogueScreenState'
import styles from './CatalogueTabs.module.css'

interface Props {
  screen: CatalogueScreenState
  /** Beside another pane: there the items can also be seen as a list. */
  inPane?: boolean
}

/** Where the items of a catalogue screen come from. Narrow windows keep the name of the first tab alone. */
export const CatalogueTabs = observer(({ screen, inPane = false }: Props) => {
  // A width of exactly 760 counts as wide. Where false, the attributes below become undefined,
  // because React would write `data-wide="false"`, which a selector for the bare attribute still
  // matches.
  const isWide = useDeviceLayout().width >= 760
  const { tab } = screen
  // Returns a new handler that calls `hapticSelection` before the action. The action runs without
  // its `screen`, so it must be bound.
  const withTick = (action: () => void) => () => {
    hapticSelection()
    action()
  }
  return (
    <div className={styles.tabs} data-wide={isWide || undefined} data-pane={inPane || undefined}>
      <Tab icon="allGroups" name="ALL" isOpen={tab === 'all'} onSelect={withTick(screen.openAllGroups)} />
      <Tab
        icon="favoriteGroups"
        name="GRUPOS"
        isOpen={tab === 'groups'}
        onSelect={withTick(screen.openFavoriteGroups)}
      />
      <Tab icon="starred" name="FAVORITOS" isOpen={tab === 'favorites'} onSelect={screen.openFavorites} />
      <Tab icon="recents" name="ULTIMO VISTO" isOpen={tab === 'recents'} onSelect={screen.toggleRecents} />
      {inPane && <ViewSwitch screen={screen} />}
    </div>
  )
})

interface TabProps {
  icon: IconName
  name: string
  isOpen: boolean
  onSelect: () => void
}

const Tab = ({ icon, name, isOpen, onSelect }: TabProps) => (
  <FocusTarget
    label={`tab_${name}`}
    onSelect={onSelect}
    className={styles.tab}
    aria-label={name}
    aria-pressed={isOpen}
    data-tab={name}
  >
    <Icon name={icon} size={18} />
    <span className={styles.name}>{name}</span>
  </FocusTarget>
)

/**
 * Reads `showsList` in an observer of its own, so switching the view doesn't render the tabs
 * again.
 */
const ViewSwitch = observer(({ screen }: { screen: CatalogueScreenState }) => {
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

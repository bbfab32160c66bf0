/*
 * Draws the two side panels of the catalogue screen, the provider's groups on the left and the
 * favourites on the right. Both compare the single value `screen.openPanel` with their own name,
 * so at most one is open at a time. Choosing a row hands its name to `screen.selectGroup`, and the
 * scrim and the close button both call `screen.closePanel`. The screen's methods are passed as
 * bare functions, so they must work without a receiver.
 */
import { observer } from 'mobx-react-lite'
import type { ReactNode } from 'react'
import { FocusScope, FocusTarget } from '../ui/focus'
import { Icon } from '../ui/icons/Icon'
import { VirtualList } from '../ui/lists'
import { useLingering } from '../ui/motion'
import type { CatalogueScreenState } from './CatalogueScreenState'
import styles from './GroupsOverlays.module.css'

interface OverlayProps {
  side: 'left' | 'right'
  isOpen: boolean
  onClose: () => void
  children: ReactNode
}

/** Groups at the edge of the screen; a tap beside them closes it. */
const GroupsOverlay = ({ side, isOpen, onClose, children }: OverlayProps) => {
  // The children are handed over only while the panel is open; after that, what is drawn comes
  // from `shown`. While `leaving` is set, the panel is inert and takes no more taps or focus.
  const { shown, leaving } = useLingering(isOpen ? children : undefined, 170)
  // Without content there is no scrim in the page either, so a closed panel can't catch taps.
  if (!shown) return null
  return (
    <div className={styles.overlay} data-side={side} data-leaving={leaving || undefined} inert={leaving}>
      <div className={styles.scrim} onClick={onClose} />
      <FocusScope label={`groups_${side}`} className={styles.panel}>
        {shown}
      </FocusScope>
    </div>
  )
}

const CloseButton = ({ onClose }: { onClose: () => void }) => (
  <FocusTarget label="groups_close" className={styles.close} onSelect={onClose} aria-label="Cerrar">
    <Icon name="close" size={20} />
  </FocusTarget>
)

/** All groups of the list in use. */
export const AllGroupsOverlay = observer(({ screen }: { screen: CatalogueScreenState }) => (
  <GroupsOverlay side="left" isOpen={screen.openPanel === 'allGroups'} onClose={screen.closePanel}>
    <div className={styles.header}>
      <h2 className={styles.title}>Todos los grupos del proveedor</h2>
      <CloseButton onClose={screen.closePanel} />
    </div>
    <FocusTarget label="all_groups" className={styles.all} onSelect={screen.showAllGroups}>
      <Icon name="allGroups" size={22} />
      {screen.traits.allGroupsLabel}
    </FocusTarget>
    <GroupNames screen={screen} names={screen.groupNames} />
  </GroupsOverlay>
))

export const FavoriteGroupsOverlay = observer(({ screen }: { screen: CatalogueScreenState }) => (
  <GroupsOverlay side="right" isOpen={screen.openPanel === 'favoriteGroups'} onClose={screen.closePanel}>
    <div className={styles.header}>
      <h2 className={styles.title}>Mis grupos favoritos</h2>
      <CloseButton onClose={screen.closePanel} />
    </div>
    <GroupNames screen={screen} names={screen.favoriteGroups} />
  </GroupsOverlay>
))

/**
 * Each row uses the focus node that the list supplies, so that the list and its rows share the
 * same node.
 */
const GroupNames = observer(
  ({ screen, names }: { screen: CatalogueScreenState; names: readonly string[] }) => (
    <div className={styles.names}>
      <VirtualList items={names} itemSize={44} gap={0} padding={4} label="groups">
        {(name, _index, node) => (
          <FocusTarget node={node} className={styles.row} onSelect={() => screen.selectGroup(name)}>
            <span className={styles.name}>{name}</span>
          </FocusTarget>
        )}
      </VirtualList>
    </div>
  ),
)

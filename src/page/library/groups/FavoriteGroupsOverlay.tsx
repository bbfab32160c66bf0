/*
 * Draws the right panel with the favourites that pass the group filter. Dragging a row by its
 * handle gives the new order to `groups.reorderFavorites`, and swiping it goes through
 * `screen.removeFavoriteGroup`. The component keeps no copy of the order: the list is drawn from
 * `groups.favorites` again once that changes.
 */
import { observer } from 'mobx-react-lite'
import { FocusTarget } from '../../ui/focus'
import { Icon } from '../../ui/icons/Icon'
import { type DragHandle, ReorderableList, SwipeRow } from '../../ui/lists'
import type { CatalogScreenState } from '../phone/CatalogScreenState'
import styles from './FavoriteGroupsOverlay.module.css'
import { GroupsOverlay } from './GroupsOverlay'

interface Props {
  screen: CatalogScreenState
}

/** The user's favourite groups, to open, reorder or remove them. */
export const FavoriteGroupsOverlay = observer(({ screen }: Props) => (
  <GroupsOverlay
    side="right"
    isOpen={screen.openPanel === 'favoriteGroups'}
    onClose={screen.closePanel}
    header={
      <>
        <Icon name="favoriteGroups" size={26} className={styles.icon} />
        <h2 className={styles.title}>Mis grupos favoritos</h2>
      </>
    }
  >
    <p className={styles.hint}>Arrastra para reordenar · Desliza para eliminar</p>
    <FavoriteGroups screen={screen} />
  </GroupsOverlay>
))

const FavoriteGroups = observer(({ screen }: Props) => {
  const { groups, traits } = screen
  // Favourites that are all hidden by the filter also lead here, not just a list without any.
  if (groups.favorites.length === 0) {
    return (
      <p className={styles.nothing}>Marca estrellas en el menú de la izquierda para ver tus grupos aquí.</p>
    )
  }
  // The list passes back the order of the visible names only; `reorderFavorites` merges it with
  // the hidden ones. Rows are keyed by name, so names must be unique within the list.
  return (
    <div className={styles.groups}>
      <ReorderableList
        items={groups.favorites}
        rowHeight={46}
        onReorder={names => void groups.reorderFavorites(names)}
      >
        {(name, handle) => (
          <SwipeRow
            key={`${traits.groupLabel}_fav_${name}`}
            toward="right"
            removes
            behind={
              <div className={styles.delete}>
                <Icon name="delete" size={22} />
              </div>
            }
            onSwiped={() => void screen.removeFavoriteGroup(name)}
          >
            <GroupRow screen={screen} name={name} handle={handle} />
          </SwipeRow>
        )}
      </ReorderableList>
    </div>
  )
})

/**
 * The drag props go on the handle alone, outside the focus target, so pressing the name selects
 * the group and doesn't start a drag.
 */
const GroupRow = observer(({ screen, name, handle }: Props & { name: string; handle: DragHandle }) => (
  <div className={styles.row} aria-current={screen.group === name}>
    <FocusTarget
      label={`${screen.traits.groupLabel}_tile_${name}`}
      className={styles.name}
      onSelect={() => screen.selectGroup(name)}
    >
      <Icon name="folder" size={18} />
      <span>{name}</span>
    </FocusTarget>
    <div className={styles.handle} {...handle}>
      <Icon name="dragHandle" size={20} />
    </div>
  </div>
))

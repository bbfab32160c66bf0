/*
 * Draws the left panel with the provider's groups. Typed text goes into `groups.search`, from
 * which `groups.found` is derived, and the list follows. Edits to the filter change
 * `filter.patterns`, which narrows the names before the search sees them. The search field and the
 * list are observers of their own, so typing doesn't render the whole panel again.
 */
import { observer } from 'mobx-react-lite'
import { allGroups } from '../../data/CatalogSection'
import { type FocusNode, FocusTarget } from '../../ui/focus'
import { SearchField } from '../../ui/forms/SearchField'
import { Icon } from '../../ui/icons/Icon'
import { VirtualList } from '../../ui/lists'
import type { CatalogScreenState } from '../phone/CatalogScreenState'
import styles from './AllGroupsOverlay.module.css'
import { GroupFilterStrip } from './GroupFilterStrip'
import { GroupsOverlay } from './GroupsOverlay'
import { LongPressGroupRow } from './LongPressGroupRow'

interface Props {
  screen: CatalogScreenState
}

/** The active provider's groups, to open them, mark them as favourites or filter by them. */
export const AllGroupsOverlay = observer(({ screen }: Props) => {
  // The patterns are read while this observer renders, so the strip follows each change of the
  // filter.
  const { filter } = screen.groups
  return (
    <GroupsOverlay
      side="left"
      isOpen={screen.openPanel === 'allGroups'}
      onClose={screen.closePanel}
      header={<h2 className={styles.title}>Todos los grupos del proveedor</h2>}
    >
      <GroupSearch screen={screen} />
      <GroupFilterStrip
        patterns={filter.patterns}
        onManage={() => void filter.editGroupFilters()}
        onClear={() => void filter.clearGroupFilters()}
      />
      <FocusTarget
        label="groups_all"
        className={styles.all}
        onSelect={screen.showAllGroups}
        aria-current={screen.tab === 'all'}
      >
        <Icon name="allGroups" size={22} />
        {screen.traits.allGroupsLabel}
      </FocusTarget>
      <FoundGroups screen={screen} />
    </GroupsOverlay>
  )
})

/**
 * `setSearch` can be passed without its object because CatalogGroups binds its methods.
 */
const GroupSearch = observer(({ screen: { groups, traits } }: Props) => (
  <SearchField
    className={styles.search}
    value={groups.search}
    onChange={groups.setSearch}
    placeholder={traits.groupSearchHint}
  />
))

const FoundGroups = observer(({ screen }: Props) => {
  // This is empty when the search matches nothing, but also when the filter hides all groups or
  // the provider has none. The same message appears in each case.
  const { found } = screen.groups
  return (
    <div className={styles.groups}>
      {found.length === 0 ? (
        <p className={styles.nothing}>Sin coincidencias</p>
      ) : (
        <VirtualList items={found} itemSize={44} gap={0} padding={4} label="group">
          {(name, _index, node) => (
            <GroupRow key={`mobile_gf_${name}`} name={name} node={node} screen={screen} />
          )}
        </VirtualList>
      )}
    </div>
  )
})

/**
 * Offers four actions on one group. A press on the name opens it and a long press there toggles
 * the favourite, as the star does; the wrapper's `onFilter` starts a filter from the name. The
 * `fromLongPress` flag changes only the haptic feedback.
 */
const GroupRow = observer(({ screen, name, node }: Props & { name: string; node: FocusNode }) => {
  const { groups } = screen
  const isFavorite = groups.isFavorite(name)
  // A group whose name equals `allGroups` is not marked as current, even if `screen.group` has
  // that value.
  return (
    <LongPressGroupRow onFilter={() => void groups.filter.createGroupFilterFromGroup(name)}>
      <div className={styles.row} aria-current={screen.group === name && name !== allGroups}>
        <FocusTarget
          node={node}
          className={styles.name}
          onSelect={() => screen.selectGroup(name)}
          onLongPress={() => void groups.toggleFavorite(name, { fromLongPress: true })}
        >
          <span>{name}</span>
        </FocusTarget>
        <FocusTarget
          label={`star_${name}`}
          className={styles.star}
          onSelect={() => void groups.toggleFavorite(name)}
          aria-label={isFavorite ? 'Quitar de mis grupos' : 'Añadir a mis grupos'}
          aria-pressed={isFavorite}
        >
          <Icon name={isFavorite ? 'starred' : 'notStarred'} size={20} />
        </FocusTarget>
      </div>
    </LongPressGroupRow>
  )
})

/*
 * Renders the manager's start page: the ways to add a list, then the stored lists in a foldable
 * section, then the way to go on without one. The components keep no state of their own. They read
 * the observable manager and call its methods, so a change to its entries or to `listExpanded`
 * comes back as a new render. The main controls take their focus nodes from `nodes`, through which
 * code outside this page can move the focus.
 */
import { observer } from 'mobx-react-lite'
import type { IptvProvider } from '../../../core/catalog'
import { relativeUpdateText } from '../../../core/time/dateText'
import { LabeledDivider } from '../../ui/brand/LabeledDivider'
import { type FocusNode, FocusTarget, onKeys, TvFocusHighlight } from '../../ui/focus'
import { FormActionButton } from '../../ui/forms/FormActionButton'
import { Icon } from '../../ui/icons/Icon'
import { ExploreButton } from './ExploreButton'
import styles from './ListsPage.module.css'
import { ManagerHeading } from './ManagerHeading'
import type { ManagerNodes } from './ManagerNodes'
import type { PlaylistManager } from './PlaylistManager'
import { ReceiveCard } from './ReceiveCard'
import { showProviderOptions } from './showProviderOptions'
import { sourceIcon } from './sourceIcon'

interface Props {
  manager: PlaylistManager
  nodes: ManagerNodes
  /**
   * Without it, the heading has no back button and `places.back` isn't rendered.
   */
  onBack: (() => void) | undefined
}

/** Ways to add a list, and the existing lists. */
export const ListsPage = observer(({ manager, nodes, onBack }: Props) => {
  const { places } = nodes
  // Counts stored lists whether or not one is active. At zero the foldable section is left out, so
  // its toggle node isn't on the page either.
  const hasEntries = manager.entries.length > 0
  return (
    <div className={styles.page}>
      <ManagerHeading
        onBack={onBack}
        node={places.back}
        overline="Proveedor IPTV"
        title={hasEntries ? 'Añadir lista' : 'Añade tu primera lista'}
        subtitle={
          manager.canReceive
            ? 'Vincula por QR o introduce la URL manualmente'
            : 'Introduce una URL M3U o tu cuenta Xtream'
        }
      />
      {manager.canReceive && (
        <>
          <ReceiveCard manager={manager} node={places.receive} />
          <LabeledDivider label="o introduce la URL manualmente" />
        </>
      )}
      <FormActionButton
        label="Introducir URL manualmente"
        icon="link"
        variant={manager.canReceive ? 'outlined' : 'filled'}
        onSelect={() => manager.openProviderForm()}
        node={places.manual}
        intensity="soft"
      />
      {hasEntries && <StoredLists manager={manager} nodes={nodes} />}
      <hr className={styles.rule} />
      <ExploreButton manager={manager} node={places.explore} />
    </div>
  )
})

/**
 * The entries stay in the document while the section is folded; `inert` is what keeps them from
 * being focused or pressed. Unfolding also moves the focus to the entry at index 0, through
 * `setListExpanded`.
 */
const StoredLists = observer(({ manager, nodes }: Omit<Props, 'onBack'>) => {
  const { entries, listExpanded } = manager
  const active = entries.find(entry => entry.isActive)
  // With two lists of which "Casa" is active, this gives "Mis listas (2) · Casa". If none is
  // active, it ends after the count.
  const title = `Mis listas (${entries.length})${active ? ` · ${active.name}` : ''}`
  return (
    <section className={styles.lists} data-expanded={listExpanded || undefined}>
      <TvFocusHighlight
        borderRadius={12}
        intensity="soft"
        node={nodes.places.toggle}
        onSelect={() => manager.setListExpanded(!listExpanded)}
      >
        <div className={styles.toggle}>
          <Icon name="playlist" size={20} color="var(--accent)" />
          <span className={styles.toggleTitle}>{title}</span>
          <Icon name="arrowDown" size={20} className={styles.chevron} />
        </div>
      </TvFocusHighlight>
      <div className={styles.fold} inert={!listExpanded}>
        <div className={styles.entries}>
          {entries.map((entry, index) => (
            <Entry key={entry.id} entry={entry} manager={manager} node={nodes.entries.nodeAt(index)} />
          ))}
        </div>
      </div>
    </section>
  )
})

interface EntryProps {
  entry: IptvProvider
  manager: PlaylistManager
  /**
   * Chosen by the row's position in the sorted lists, not by list id, so a list that moves in the
   * order gets another node.
   */
  node: FocusNode
}

/**
 * Not an observer itself, so it renders again only when `StoredLists` does.
 */
const Entry = ({ entry, manager, node }: EntryProps) => {
  // Reached by a long press, by the menu key and by the button at the end of the row. That button
  // stands beside the connecting target, not inside it, so selecting it doesn't also connect the
  // list.
  const showOptions = () => showProviderOptions(manager, entry)
  return (
    <div className={styles.entry} data-active={entry.isActive || undefined}>
      <FocusTarget
        className={styles.connect}
        node={node}
        onSelect={() => manager.connectProvider(entry)}
        onLongPress={showOptions}
        onKey={onKeys({ menu: showOptions })}
      >
        <Icon name={sourceIcon(entry.isM3u)} size={20} className={styles.kind} />
        <div className={styles.texts}>
          <div className={styles.name}>
            {entry.name}
            {entry.isActive && <b className={styles.badge}>ACTIVA</b>}
          </div>
          <div className={styles.state}>
            {entry.channelCount} canales · Actualizado: {relativeUpdateText(entry.lastUpdated)}
          </div>
        </div>
      </FocusTarget>
      <FocusTarget
        className={styles.more}
        label={`${node.label}_more`}
        aria-label="Más opciones"
        onSelect={showOptions}
      >
        <Icon name="more" size={20} />
      </FocusTarget>
    </div>
  )
}

import { observer } from 'mobx-react-lite'
import { FocusTarget } from '../ui/focus'
import { Icon } from '../ui/icons/Icon'
import { ImportStatusDot } from '../ui/states/ImportStatusDot'
import { useAppObjects } from '../window/AppObjects'
import { useDeviceLayout } from '../window/layout'
import styles from './ActiveListButton.module.css'
import { openListsSheet } from './ListsSheet'
import { activeOrFirstProvider } from './listActions'

/**
 * Opens the sheet for lists. Shows the current list's name, and a dot that tells whether a list is being imported.
 * Narrow windows leave out the name.
 */
export const ActiveListButton = observer(() => {
  const { catalog, imports } = useAppObjects()
  const { width } = useDeviceLayout()
  const provider = activeOrFirstProvider(catalog.providers)
  const wide = width >= 560
  const compact = width < 400
  return (
    <FocusTarget
      className={styles.place}
      label="active_list"
      aria-label={provider ? `Tu lista: ${provider.name}` : 'Tu lista'}
      onSelect={openListsSheet}
    >
      <div className={styles.pill} data-compact={compact || undefined}>
        <ImportStatusDot importing={imports.isImporting} />
        {wide && provider && <span className={styles.name}>{provider.name}</span>}
        {!compact && <Icon className={styles.icon} name="arrowDown" size={wide ? 16 : 14} />}
      </div>
    </FocusTarget>
  )
})

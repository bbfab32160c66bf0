import { observer } from 'mobx-react-lite'
import type { IptvProvider } from '../../../core/catalog'
import { activeOrFirstProvider } from '../../sources/listActions'
import { sourceIcon } from '../../sources/manager/sourceIcon'
import { FocusTarget } from '../../ui/focus'
import { HeaderIconButton } from '../../ui/frame'
import { Icon } from '../../ui/icons/Icon'
import { type Close, openSheet } from '../../ui/routes'
import { useAppObjects } from '../../window/AppObjects'
import { formatCount } from '../../window/language'
import { openChoiceSheet } from '../openChoiceSheet'
import { useAnswer } from '../useAnswer'
import { daysLeft, expiryTone, shortExpiryText } from './accountExpiry'
import styles from './lists.module.css'
import type { SettingsLists } from './SettingsLists'
import { useAccountExpiry } from './useAccountExpiry'

const title = 'Gestionar listas configuradas'

/** Runs after the sheet has closed. */
type Next = () => Promise<void>

export async function showManageListsSheet(lists: SettingsLists) {
  const next = await openSheet<Next>(close => <ManageListsSheet lists={lists} close={close} />, {
    label: title,
  })
  await next?.()
}

interface Props {
  lists: SettingsLists
  close: Close<Next>
}

const ManageListsSheet = observer(({ lists, close }: Props) => {
  const { providers } = useAppObjects().catalog
  return (
    <div className={styles.sheet}>
      <header className={styles.sheetHeader}>
        <h2>{title}</h2>
        <HeaderIconButton icon="close" tooltip="Cerrar" onSelect={close} />
      </header>
      <div className={styles.rows}>
        {providers.map(provider => (
          <ListRow key={provider.id} lists={lists} provider={provider} close={close} />
        ))}
      </div>
    </div>
  )
})

const ListRow = observer(({ lists, provider, close }: Props & { provider: IptvProvider }) => {
  const { catalog, imports } = useAppObjects()
  const isActive = provider === activeOrFirstProvider(catalog.providers)
  // While another list loads, the user can choose to stay with the active one.
  const canActivate = !isActive || imports.isImporting
  const showOptions = async () => {
    const action = await openListOptions(lists, provider, canActivate)
    if (action) close(action)
  }
  return (
    <div className={styles.row}>
      <FocusTarget
        className={styles.list}
        label={`settings_list_${provider.id}`}
        autofocus={isActive}
        disabled={!canActivate}
        onSelect={() => close(() => lists.activateListAction(provider))}
      >
        <Icon name={sourceIcon(provider.isM3u)} size={20} color="var(--accent-text)" />
        <div className={styles.facts}>
          <div className={styles.name}>{provider.name}</div>
          <ListStatus lists={lists} provider={provider} isActive={isActive} />
        </div>
        <Icon
          name={isActive ? 'success' : 'successOutline'}
          size={18}
          color={isActive ? 'var(--accent)' : 'var(--text-disabled)'}
        />
      </FocusTarget>
      <FocusTarget
        className={styles.more}
        label={`settings_list_${provider.id}_more`}
        aria-label="Acciones de lista"
        title="Acciones de lista"
        onSelect={() => void showOptions()}
      >
        <Icon name="more" size={20} />
      </FocusTarget>
    </div>
  )
})

const openListOptions = (lists: SettingsLists, provider: IptvProvider, canActivate: boolean) =>
  openChoiceSheet<Next>(provider.name, [
    {
      value: () => lists.activateListAction(provider),
      name: 'Activar',
      sign: <Icon name="done" size={18} />,
      disabled: !canActivate,
    },
    {
      value: () => lists.reloadListAction(provider),
      name: 'Recargar lista',
      sign: <Icon name="refresh" size={18} />,
    },
    { value: () => lists.editListAction(provider), name: 'Editar', sign: <Icon name="edit" size={18} /> },
    {
      value: () => lists.deleteListAction(provider),
      name: 'Borrar',
      sign: <Icon name="delete" size={18} />,
      destructive: true,
    },
  ])

interface StatusProps {
  lists: SettingsLists
  provider: IptvProvider
  isActive: boolean
}

const ListStatus = observer(({ lists, provider, isActive }: StatusProps) => {
  const { data } = useAppObjects().device
  const counts = useAnswer(() => data.countStreamsByType(provider.id))
  const expiresAt = useAccountExpiry(lists, provider)
  const { live, movie, series } = counts ?? { live: 0, movie: 0, series: 0 }
  const isEmpty = !isActive && counts && live + movie + series === 0
  const stored = isEmpty
    ? 'sin cargar en disco'
    : `TV ${formatCount(live)} · Movies ${formatCount(movie)} · Series ${formatCount(series)}`
  const days = expiresAt === undefined ? undefined : daysLeft(expiresAt)
  return (
    <div
      className={styles.status}
      data-active={isActive || undefined}
      data-tone={days === undefined ? undefined : expiryTone(days)}
    >
      {[isActive ? 'Activa' : 'Inactiva', counts && stored, days !== undefined && shortExpiryText(days)]
        .filter(Boolean)
        .join(' · ')}
    </div>
  )
})

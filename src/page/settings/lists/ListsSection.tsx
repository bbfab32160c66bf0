import { observer } from 'mobx-react-lite'
import { useEffect, useState } from 'react'
import { activeOrFirstProvider } from '../../sources/listActions'
import { openPlaylistManager } from '../../sources/manager/openPlaylistManager'
import { sourceIcon } from '../../sources/manager/sourceIcon'
import { Icon } from '../../ui/icons/Icon'
import { SettingsSectionCard, SettingsSectionHeader } from '../../ui/rows/SettingsCard'
import { SettingsRow } from '../../ui/rows/SettingsRow'
import { useAppObjects } from '../../window/AppObjects'
import { useSectionVisits } from '../../window/SectionScope'
import { openChoiceSheet } from '../openChoiceSheet'
import { ActiveList } from './ActiveList'
import { listsScreen } from './listsScreen'
import { SettingsLists } from './SettingsLists'
import { showManageListsSheet } from './showManageListsSheet'

export const ListsSection = observer(() => {
  const { catalog, imports, device } = useAppObjects()
  const [lists] = useState(
    () =>
      new SettingsLists({
        catalog,
        imports,
        data: device.data,
        sources: device.sources,
        screen: listsScreen,
      }),
  )
  useEffect(() => lists.show(), [lists])
  useSectionVisits({ onShownAgain: lists.expiries.askAgain })
  const { providers } = catalog
  const active = activeOrFirstProvider(providers)

  const chooseList = async () => {
    const chosen = await openChoiceSheet(
      'Cambiar lista',
      providers.map(provider => ({
        value: provider,
        name: provider.name,
        sign: <Icon name={sourceIcon(provider.isM3u)} size={20} />,
        isCurrent: provider === active,
      })),
    )
    if (chosen) await lists.activateListAction(chosen)
  }

  return (
    <>
      <SettingsSectionHeader title="Listas configuradas" />
      <SettingsSectionCard>
        {active ? (
          <ActiveList lists={lists} provider={active} />
        ) : (
          <SettingsRow
            icon="playlist"
            title="No hay listas guardadas"
            subtitle="Pulsa «Añadir nueva lista» para empezar"
          />
        )}
        {active && (
          <SettingsRow
            icon="swap"
            title="Cambiar lista"
            subtitle={imports.isImporting ? 'Se está importando una lista…' : active.name}
            trailing={<Icon name="unfold" size={18} color="var(--text-hint)" />}
            onSelect={() => void chooseList()}
          />
        )}
        {active && (
          <SettingsRow
            icon="refresh"
            title="Recargar lista activa"
            subtitle={`Volver a descargar "${active.name}"`}
            disabled={lists.work === 'reload'}
            onSelect={() => void lists.reloadListAction(active)}
          />
        )}
        {active && (
          <SettingsRow
            icon="tune"
            title="Gestionar listas"
            subtitle={
              providers.length === 1 ? '1 lista disponible' : `${providers.length} listas disponibles`
            }
            onSelect={() => void showManageListsSheet(lists)}
          />
        )}
        <SettingsRow
          icon="addToPlaylist"
          title="Añadir nueva lista"
          subtitle="M3U o Xtream Codes (múltiples listas)"
          onSelect={() => void openPlaylistManager()}
        />
      </SettingsSectionCard>
    </>
  )
})

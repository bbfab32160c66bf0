/*
 * Shows the rows of the group list, the row of active group filters and the settings card, each at
 * rest and in forced focus or press states. The group and filter rows share one pool of focus
 * nodes, and their Up and Down callbacks move focus to fixed nodes in it. The two switches in the
 * settings card are live and keep their values in local state, while the other actions just show
 * their names.
 */
import { useState } from 'react'
import { ActiveGroupFiltersRow } from '../../library/groups/ActiveGroupFiltersRow'
import { GroupListRow } from '../../library/groups/GroupListRow'
import { Switch } from '../../ui/controls/Switch'
import { FocusNodePool } from '../../ui/focus'
import { SettingsSectionCard, SettingsSectionHeader } from '../../ui/rows/SettingsCard'
import { SettingsRow, SettingsSwitchRow } from '../../ui/rows/SettingsRow'
import { bilingual } from '../../window/language'
import styles from '../gallery.module.css'
import { Show } from '../Show'
import { told } from '../told'

/**
 * Taken out by itself for the settings rows, which need no other action.
 */
const { onSelect } = told('onSelect')

export const Rows = () => {
  // The group rows use nodes 0 to 3 and the filter rows 4 to 6. The callbacks below refer to these
  // numbers, so adding a row means renumbering them as well.
  const [nodes] = useState(() => new FocusNodePool('row'))
  // Starts on and `zapping` starts off, so the card shows a switch in both positions at first.
  const [immersive, setImmersive] = useState(true)
  // Drives the row inside the card. The focused copy below it calls the same setter, but its own
  // `value` is always on, so selecting it changes the row in the card.
  const [zapping, setZapping] = useState(false)
  // Common props of the four group rows; the flags are off unless a row sets them after the
  // spread.
  const group = {
    isCurrent: false,
    isFavoriteGroup: false,
    ...told('onSelect', 'onLongPress', 'onLeft', 'onLeftLongPress', 'onRight', 'onMenu'),
    // The target does not depend on the row that calls it: Up leads to the first group row.
    onUp: () => nodes.nodeAt(0).focus(),
    // A single press goes to node 1, while a held key, reported as `repeated`, jumps to the last
    // group row, node 3.
    onDown: (repeated: boolean) => nodes.nodeAt(repeated ? 3 : 1).focus(),
    // These rows need not react to gaining focus, as nothing here follows the focused group.
    onFocused: () => {},
  }
  // Common props of the three filter rows, which differ in their patterns: both kinds, only
  // excluded, and only included.
  const filters = {
    ...told('onSelect', 'onClear', 'onRight'),
    // The filter rows stand below the groups, so Up returns to the last group row.
    onUp: () => nodes.nodeAt(3).focus(),
    // Down wraps round to the first group row.
    onDown: () => nodes.nodeAt(0).focus(),
  }
  return (
    <div className={styles.halves}>
      <div>
        <GroupListRow {...group} groupName="ES | Noticias" node={nodes.nodeAt(0)} />
        <GroupListRow
          {...group}
          groupName="ES | Cine y series"
          isCurrent
          isFavoriteGroup
          node={nodes.nodeAt(1)}
        />
        <Show state="focus">
          <GroupListRow {...group} groupName="ES | Deportes" isFavoriteGroup node={nodes.nodeAt(2)} />
        </Show>
        <Show state="focus press">
          <GroupListRow {...group} groupName="ES | Música" node={nodes.nodeAt(3)} />
        </Show>
        <ActiveGroupFiltersRow
          {...filters}
          node={nodes.nodeAt(4)}
          patterns={{ include: ['ES', 'MX'], exclude: ['XXX'] }}
        />
        <Show state="focus">
          <ActiveGroupFiltersRow
            {...filters}
            node={nodes.nodeAt(5)}
            patterns={{ include: [], exclude: ['XXX'] }}
          />
        </Show>
        <Show state="focus press">
          <ActiveGroupFiltersRow
            {...filters}
            node={nodes.nodeAt(6)}
            patterns={{ include: ['ES'], exclude: [] }}
          />
        </Show>
      </div>
      <div>
        <SettingsSectionHeader title={bilingual('Reproductor', 'Player')} />
        <SettingsSectionCard>
          <SettingsSwitchRow
            icon="fullscreen"
            title="Modo Inmersivo"
            subtitle="Ajuste de imagen a pantalla completa"
            value={immersive}
            onChange={setImmersive}
          />
          <SettingsSwitchRow
            icon="activeFilter"
            title="Zapping Rápido"
            subtitle="Cambio de canal instantáneo"
            value={zapping}
            onChange={setZapping}
          />
          <SettingsRow
            icon="language"
            title={bilingual('Idioma', 'Language')}
            subtitle="Español"
            onSelect={onSelect}
          />
          <SettingsRow icon="info" title={bilingual('Versión', 'Version')} subtitle="0.1.0" />
          <SettingsRow
            icon="refresh"
            title="Recargar lista activa"
            subtitle="Importación en curso"
            disabled
            onSelect={onSelect}
          />
        </SettingsSectionCard>
        <Show state="focus">
          <SettingsSwitchRow icon="activeFilter" title="Zapping Rápido" value onChange={setZapping} />
        </Show>
        <div className={styles.row} style={{ padding: 16 }}>
          <Switch on />
          <Switch on={false} />
        </div>
      </div>
    </div>
  )
}

/*
 * Builds the player settings from a table of switches instead of writing out each row. Each entry
 * names a boolean user preference, and that name serves to read the value, to save a change and to
 * identify the row. A further switch therefore needs only a preference and a table entry.
 */
import { observer } from 'mobx-react-lite'
import type { UserPreferences } from '../../core/userPreferences'
import type { IconName } from '../ui/icons/icons'
import { SettingsSectionCard, SettingsSectionHeader } from '../ui/rows/SettingsCard'
import { SettingsSwitchRow } from '../ui/rows/SettingsRow'
import { useCatalog } from '../window/AppObjects'
import { useDeviceLayout } from '../window/layout'

/**
 * Maps each preference to its own name if it is boolean and to never otherwise, then takes the
 * union of the results. For { a: boolean; b: string } this leaves just 'a', so a table entry
 * naming a text preference does not compile.
 */
type SwitchName = {
  [Name in keyof UserPreferences]: UserPreferences[Name] extends boolean ? Name : never
}[keyof UserPreferences]

interface PlayerSwitch {
  name: SwitchName
  icon: IconName
  title: string
  subtitle: string
  /**
   * Left out means that the switch appears everywhere. In the TV layout the marked entries are
   * filtered out, which leaves three of the five.
   */
  notOnTv?: boolean
}

/**
 * The rows appear in this order. Names must not repeat, since they are also the React keys.
 */
const switches: readonly PlayerSwitch[] = [
  {
    name: 'immersiveMode',
    icon: 'fullscreen',
    title: 'Modo Inmersivo',
    subtitle: 'Ajuste de imagen a pantalla completa',
  },
  {
    name: 'quickZapping',
    icon: 'fast',
    title: 'Zapping Rápido',
    subtitle: 'Cambio de canal instantáneo',
  },
  {
    name: 'pipEnabled',
    icon: 'pictureInPicture',
    title: 'Picture in Picture (PiP)',
    subtitle: 'Minimiza el video en ventana flotante (VOD/Android)',
    notOnTv: true,
  },
  {
    name: 'backgroundAudioEnabled',
    icon: 'audio',
    title: 'Audio en segundo plano',
    subtitle: 'Permite seguir oyendo al salir de la app (VOD)',
  },
  {
    name: 'autoPasteProviderFieldsEnabled',
    icon: 'copy',
    title: 'Pegado automático (M3U / Xtream)',
    subtitle: 'Rellena URL/usuario/contraseña desde portapapeles al volver a la app',
    notOnTv: true,
  },
]

export const PlayerSection = observer(() => {
  const catalog = useCatalog()
  const { tvLayout } = useDeviceLayout()
  return (
    <>
      <SettingsSectionHeader title="Reproductor" />
      <SettingsSectionCard>
        {switches
          .filter(({ notOnTv }) => !(notOnTv && tvLayout))
          .map(({ name, icon, title, subtitle }) => (
            <SettingsSwitchRow
              key={name}
              icon={icon}
              title={title}
              subtitle={subtitle}
              value={catalog.preferences[name]}
              onChange={value => void catalog.updateUserPreferences({ [name]: value })}
            />
          ))}
      </SettingsSectionCard>
    </>
  )
})

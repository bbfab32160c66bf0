/*
 * Offers the switch for using Gemini in searches and the rows for saving or removing the user's
 * key. What is shown depends on two flags of the AI status, read inside an observer so that
 * changes to them redraw the section. Changes go the other way, through the status object, the
 * setup sheet or the device, and the component keeps no state of its own.
 */
import { observer } from 'mobx-react-lite'
import { geminiKeyPrefix } from '../../core/search/geminiKey'
import { showAiKeySetupSheet } from '../search/showAiKeySetupSheet'
import { showConfirmDialog } from '../ui/dialogs'
import { replaceSnackBar } from '../ui/routes'
import { SettingsSectionCard, SettingsSectionHeader } from '../ui/rows/SettingsCard'
import { SettingsRow, SettingsSwitchRow } from '../ui/rows/SettingsRow'
import { type AppObjects, useAppObjects } from '../window/AppObjects'

export const AiSection = observer(() => {
  const app = useAppObjects()
  const { aiStatus, device } = app
  // Together the flags give three subtitles: active, paused with a valid key, and no valid key.
  // Without a valid key the switch is disabled and the row for removing it is left out. The prefix
  // shown in the other row is an imported value, not characters read here from the saved key.
  const { hasValidKey, isActive } = aiStatus
  return (
    <>
      <SettingsSectionHeader title="Inteligencia artificial (Gemini)" />
      <SettingsSectionCard>
        <SettingsSwitchRow
          icon="assistant"
          title="Usar Gemini en búsquedas"
          subtitle={
            isActive
              ? 'Interpretación avanzada de frases con tu clave.'
              : hasValidKey
                ? 'Pausado: no se llama a Gemini hasta que reactives.'
                : 'Guarda una clave en «Configurar» primero.'
          }
          value={isActive}
          disabled={!hasValidKey}
          onChange={value => void aiStatus.setExpansionEnabled(value)}
        />
        <SettingsRow
          icon="lock"
          title="Configurar clave API"
          subtitle={
            hasValidKey
              ? `Clave guardada en este dispositivo (${geminiKeyPrefix}…).`
              : 'Pega tu clave de Google AI Studio.'
          }
          onSelect={() => void showAiKeySetupSheet(app)}
        />
        {hasValidKey && (
          <SettingsRow
            icon="delete"
            color="#e57373"
            title="Quitar clave de este dispositivo"
            subtitle="No borra nada en Google; solo en esta app."
            onSelect={() => void removeAiKey(device)}
          />
        )}
      </SettingsSectionCard>
    </>
  )
})

async function removeAiKey(device: AppObjects['device']) {
  const isMeant = await showConfirmDialog({
    title: 'Quitar clave',
    message: '¿Eliminar la clave API guardada aquí?',
    cancel: 'Cancelar',
    confirm: 'Quitar',
  })
  // Anything but a confirmation leaves the key in place.
  if (!isMeant) return
  await device.search.removeUserGeminiKey()
  // Comes after the awaited removal, so a failed removal is not announced as done.
  replaceSnackBar('Clave eliminada')
}

/*
 * Offers to clear the image cache and the watch history, and shows the version. Both clearing
 * actions run in the same order: ask, stop unless confirmed, await the work, then report in the
 * snack bar. The cache is cleared through a request to the app's own server, the history through
 * the device's data and the preferences.
 */
import { observer } from 'mobx-react-lite'
import { errorText } from '../../core/importLog'
import { forgetChosenTracks } from '../player/playback/chosenTracks'
import { showConfirmDialog } from '../ui/dialogs'
import { replaceSnackBar } from '../ui/routes'
import { SettingsSectionCard, SettingsSectionHeader } from '../ui/rows/SettingsCard'
import { SettingsRow } from '../ui/rows/SettingsRow'
import { type AppObjects, useAppObjects } from '../window/AppObjects'
import { bilingual } from '../window/language'

/**
 * A fixed text, not read from the build, so it has to be changed by hand with a release.
 */
const version = 'Telvane Quor 1.0.0'

export const MaintenanceSection = observer(() => {
  const app = useAppObjects()
  return (
    <>
      <SettingsSectionHeader title="Mantenimiento" />
      <SettingsSectionCard>
        <SettingsRow
          icon="repair"
          title={bilingual('Limpiar caché', 'Clear cache')}
          subtitle="Liberar espacio de almacenamiento"
          onSelect={() => void clearCache()}
        />
        <SettingsRow
          icon="recents"
          title={bilingual('Limpiar historial', 'Clear history')}
          subtitle="Elimina todo el historial de últimos vistos"
          onSelect={() => void clearHistory(app)}
        />
        <SettingsRow icon="infoOutline" title="Versión" subtitle={version} />
      </SettingsSectionCard>
    </>
  )
})

async function clearCache() {
  const isMeant = await showConfirmDialog({
    title: bilingual('Limpiar caché', 'Clear cache'),
    message: '¿Deseas eliminar todos los datos en caché?',
    cancel: bilingual('Cancelar', 'Cancel'),
    confirm: bilingual('Aceptar', 'OK'),
  })
  if (!isMeant) return
  // Covers both a request that fails and a status that clearImageCache turns into an error, so
  // either one ends in the error message instead of the success message.
  try {
    await clearImageCache()
    replaceSnackBar(bilingual('Caché eliminada', 'Cache cleared'), { icon: 'success' })
  } catch (error) {
    replaceSnackBar(`Error al limpiar caché: ${errorText(error)}`, { error: true })
  }
}

/** Clears the device's image cache; the response makes the browser clear its own. */
async function clearImageCache() {
  const { ok, status } = await fetch('/artwork', { method: 'DELETE' })
  // fetch rejects when the request itself fails, not for an error status. Without this line a
  // response with status 500 would be reported as a cleared cache.
  if (!ok) throw new Error(`HTTP ${status}`)
}

async function clearHistory({ device, preferences }: AppObjects) {
  const isMeant = await showConfirmDialog({
    title: bilingual('Limpiar historial', 'Clear history'),
    message: bilingual('¿Limpiar todo el historial de reproducción?', 'Clear all watch history?'),
    cancel: bilingual('Cancelar', 'Cancel'),
    confirm: bilingual('Eliminar', 'Delete'),
  })
  if (!isMeant) return
  // The history goes first and the chosen tracks after it. Each step is awaited, so the message
  // appears only when both have succeeded.
  await device.data.clearWatchHistory()
  await forgetChosenTracks(preferences)
  replaceSnackBar(bilingual('Historial de reproducción', 'Watch history'), { icon: 'success' })
}

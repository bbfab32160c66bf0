import { isAuthError } from '../../../core/account/cloudError'
import { lastEmailKey } from '../../../core/account/lastEmail'
import { errorText } from '../../../core/importLog'
import { broughtBy, forgetAccount } from '../../account/listOwners'
import { knowsPin } from '../../parental/knowsPin'
import { forgetChosenTracks } from '../../player/playback/chosenTracks'
import { AppDialog, showConfirmDialog } from '../../ui/dialogs'
import { openDialog, replaceSnackBar } from '../../ui/routes'
import type { AppObjects } from '../../window/AppObjects'

/**
 * Deletes the account and the user's data on this device, after asking twice. The sign-in screen then opens
 * automatically.
 */
export async function deleteAccount(app: AppObjects) {
  const { currentUser, catalog } = app
  // Until the first sync has ended, `hasPin` may wrongly be false.
  await catalog.initialSyncDone
  const { isEnabled, hasPin } = catalog.parental
  // Requires the PIN, because the parental lock may be deleted, too.
  if (isEnabled && hasPin && !(await knowsPin(app, 'PIN Parental'))) return
  if (!(await isWished()) || !(await isFinal())) return
  const uid = currentUser.user?.uid ?? ''
  try {
    await endAccount(app)
    await forgetUser(app, uid)
  } catch (error) {
    const needsSignIn = isAuthError(error) && error.code === 'requires-recent-login'
    replaceSnackBar(needsSignIn ? signInFirst : failureText(error), {
      error: true,
      durationMs: needsSignIn ? 5000 : 4000,
    })
  }
}

/**
 * Deletes the account. The last e-mail address is forgotten first, because the sign-in screen that follows would
 * suggest it.
 */
async function endAccount({ device, preferences }: AppObjects) {
  const email = preferences.get(lastEmailKey)
  await preferences.remove(lastEmailKey)
  try {
    await device.account.deleteAccount()
  } catch (error) {
    if (email !== undefined) await preferences.set(lastEmailKey, email)
    throw error
  }
}

/**
 * Deletes the user's data on this device. If others use the device too, their data stays, as do the settings and the
 * parental lock.
 */
async function forgetUser({ device, catalog, downloads, preferences }: AppObjects, uid: string) {
  const { lists, isAlone } = broughtBy(uid, { catalog, preferences })
  const own = new Set(lists.map(({ id }) => id))
  const kept = downloads.newestFirst.filter(({ providerId }) => isAlone || own.has(providerId ?? 0))
  if (isAlone) {
    await catalog.forgetUser()
    await forgetChosenTracks(preferences)
  } else for (const list of lists) await catalog.forgetList(list)
  for (const { assetId } of kept) await device.downloads.deleteDownload(assetId)
  await forgetAccount(uid, preferences)
}

const signInFirst = 'Por seguridad, cierra sesión y vuelve a entrar antes de eliminar la cuenta.'

const failureText = (error: unknown) =>
  `${isAuthError(error) ? 'Error al eliminar la cuenta' : 'Error inesperado'}: ${errorText(error)}`

const isWished = () =>
  showConfirmDialog({
    title: 'Eliminar cuenta',
    message:
      '¿Estás seguro de que quieres eliminar tu cuenta?\n\nSe borrarán todos tus datos, listas guardadas y configuración. Esta acción no se puede deshacer.',
    cancel: 'Cancelar',
    confirm: 'Sí, eliminar',
    destructive: true,
  })

function isFinal() {
  const title = '⚠️ Confirmación final'
  return openDialog<boolean>(
    close => (
      <AppDialog
        title={title}
        message="Esto eliminará permanentemente tu cuenta y todos tus datos. ¿Confirmas que quieres continuar?"
        actions={[
          { label: 'Cancelar', onSelect: () => close(false), autofocus: true },
          {
            label: 'Eliminar definitivamente',
            onSelect: () => close(true),
            destructive: true,
          },
        ]}
      />
    ),
    { label: title, dismissible: false },
  )
}

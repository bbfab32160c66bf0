/*
 * Shows the legal texts, the state of the user's acceptances and a way to contact support. Two
 * acceptances are read from the preferences: the one for responsible use is stored per user id,
 * the one for downloads is looked up without a user. Both are turned into text by the same
 * function. The rows about downloads are left out on TVs, and the support row appears only once an
 * address is known.
 */
import { observer } from 'mobx-react-lite'
import {
  responsibleUseAcceptedAtKey,
  responsibleUseAcceptedVersionKey,
  responsibleUsePendingSyncKey,
  responsibleUseVersion,
} from '../../../core/account/responsibleUse'
import { flagPreference, numberPreference, type Preferences } from '../../../core/preferences'
import { formatShortDateTime } from '../../../core/time/dateText'
import { type Acceptance, downloadNotice, revokeDownloadDisclaimer } from '../../downloads/downloadNotice'
import { showConfirmDialog } from '../../ui/dialogs'
import { TextButton } from '../../ui/forms/TextButton'
import { replaceSnackBar } from '../../ui/routes'
import { SettingsSectionCard, SettingsSectionHeader } from '../../ui/rows/SettingsCard'
import { SettingsRow } from '../../ui/rows/SettingsRow'
import { useAppObjects } from '../../window/AppObjects'
import { bilingual } from '../../window/language'
import { useDeviceLayout } from '../../window/layout'
import { useDeviceIdText } from '../account/deviceId'
import { useAnswer } from '../useAnswer'
import { openSupportEmail } from './openSupportEmail'
import { showLegalTextDialog } from './showLegalTextDialog'
import { showResponsibleUseTextDialog } from './showResponsibleUseTextDialog'

export const LegalSection = observer(() => {
  const { preferences, currentUser } = useAppObjects()
  const { tvLayout } = useDeviceLayout()
  return (
    <>
      <SettingsSectionHeader title={bilingual('Acerca de', 'About')} />
      <SettingsSectionCard>
        <SettingsRow
          icon="legal"
          title={bilingual('Términos y privacidad', 'Terms & Privacy')}
          subtitle="Manifiesto legal y exención de responsabilidad"
          onSelect={showLegalTextDialog}
        />
        <SettingsRow
          icon="verified"
          title="Compromiso de uso responsable"
          subtitle={responsibleUseText(preferences, currentUser.user?.uid)}
          trailing={<TextButton label="Ver texto" onSelect={showResponsibleUseTextDialog} />}
        />
        {!tvLayout && (
          <SettingsRow
            icon="download"
            title="Reactivar aviso de descargas"
            subtitle="Volver a pedir aceptación del descargo legal"
            onSelect={() => void reaskDownloadDisclaimer(preferences)}
          />
        )}
        {!tvLayout && (
          <SettingsRow
            icon="infoOutline"
            title="Estado del aviso de descargas"
            subtitle={acceptanceText(downloadNotice(preferences))}
          />
        )}
        {!tvLayout && (
          <SettingsRow
            icon="institution"
            title="Motivo legal v2"
            subtitle="Se refuerza el alcance legal para descargas offline y la responsabilidad exclusiva del usuario."
          />
        )}
        <SupportRow />
      </SettingsSectionCard>
    </>
  )
})

/** Only shown if a support address is configured. */
const SupportRow = () => {
  const app = useAppObjects()
  // Passed on to the e-mail, whose body states the device's id.
  const deviceId = useDeviceIdText()
  // Falsy while the platform hasn't answered yet, so the row appears late rather than opening a
  // message without a recipient.
  const address = useAnswer(async () => (await app.device.platform.webPages()).support)
  if (!address) return null
  return (
    <SettingsRow
      icon="mail"
      title="Contacto de Soporte"
      subtitle="Abrir correo con asunto técnico/legal"
      onSelect={() => void openSupportEmail(app, address, deviceId)}
    />
  )
}

/**
 * Describes the acceptance of the responsible use text. The keys contain the user id, so the
 * result is pending when nobody is signed in, even if another user of this device has accepted.
 */
function responsibleUseText(preferences: Preferences, uid: string | undefined): string {
  // A missing number counts as version 0, that is, as never accepted.
  const version = uid ? (numberPreference(preferences, responsibleUseAcceptedVersionKey(uid)) ?? 0) : 0
  // Accepting an older text isn't enough: if version 1 was accepted and `responsibleUseVersion`
  // were 2, the row would say pending again.
  if (!uid || version < responsibleUseVersion) return pending
  const at = numberPreference(preferences, responsibleUseAcceptedAtKey(uid))
  // Set while the acceptance still has to reach the cloud. It only adds a suffix, as the
  // acceptance already counts on this device.
  const isWaiting = flagPreference(preferences, responsibleUsePendingSyncKey(uid))
  return (
    acceptanceText({ isAccepted: true, version, at }) + (isWaiting ? ' · sincronización nube pendiente' : '')
  )
}

/**
 * Declared below its first use, which works because the functions that read it run during
 * rendering, after the module has been evaluated.
 */
const pending = 'Pendiente de aceptación'

/**
 * With version 2 and no time, this gives "Aceptado (v2) · fecha no disponible". Version and time
 * are ignored if `isAccepted` is false.
 */
const acceptanceText = ({ isAccepted, version, at }: Acceptance) =>
  isAccepted ? `Aceptado (v${version}) · ${at ? formatShortDateTime(at) : 'fecha no disponible'}` : pending

/**
 * Withdraws the acceptance of the download notice after a confirmation. The acceptance of
 * responsible use is not touched.
 */
async function reaskDownloadDisclaimer(preferences: Preferences) {
  const isMeant = await showConfirmDialog({
    title: 'Reactivar aviso de descargas',
    message: '¿Quieres volver a pedir la aceptación del descargo legal en la próxima descarga?',
    cancel: 'Cancelar',
    confirm: 'Confirmar',
  })
  if (!isMeant) return
  // Awaited so that the message appears only after the acceptance has been revoked.
  await revokeDownloadDisclaimer(preferences)
  replaceSnackBar('El aviso de descargas se mostrará de nuevo.')
}

/*
 * Shows the signed-in user's e-mail address and the device's id, and offers linking a TV, signing
 * out and deleting the account. The id and the linking page are loaded asynchronously from the
 * platform, so the rows first render without them. On TVs the copy button, the biometrics hint and
 * the linking row are left out. Signing out is confirmed here, whereas deletion brings its own
 * questions.
 */
import { observer } from 'mobx-react-lite'
import { typedAddress } from '../../../core/addresses/typedAddress'
import { openLinkTv } from '../../account/linking/LinkTvScreen'
import { showConfirmDialog } from '../../ui/dialogs'
import { FocusTarget } from '../../ui/focus'
import { Icon } from '../../ui/icons/Icon'
import { replaceSnackBar } from '../../ui/routes'
import { SettingsSectionCard, SettingsSectionHeader } from '../../ui/rows/SettingsCard'
import { SettingsRow } from '../../ui/rows/SettingsRow'
import { type AppObjects, useAppObjects } from '../../window/AppObjects'
import { bilingual } from '../../window/language'
import { useDeviceLayout } from '../../window/layout'
import { writeClipboard } from '../../window/platform/clipboard'
import { useAnswer } from '../useAnswer'
import styles from './AccountSection.module.css'
import { deleteAccount } from './deleteAccount'
import { useDeviceIdText } from './deviceId'

export const AccountSection = observer(() => {
  const { currentUser, device } = useAppObjects()
  const { tvLayout } = useDeviceLayout()
  const deviceId = useDeviceIdText()
  // Stays falsy until the platform has answered, or if it has no linking page. The row for linking
  // is then left out, since both its subtitle and its action need the address.
  const linkPage = useAnswer(async () => (await device.platform.webPages()).linking)
  return (
    <>
      <SettingsSectionHeader title={bilingual('Cuenta', 'Account')} />
      <SettingsSectionCard>
        <SettingsRow icon="mail" title="Email" subtitle={currentUser.user?.email || 'No autenticado'} />
        <SettingsRow
          icon="devices"
          title="ID de Dispositivo"
          subtitle={<span className={styles.deviceId}>{deviceId}</span>}
          trailing={!tvLayout && <CopyButton text={deviceId} />}
        />
        {!tvLayout && (
          <SettingsRow
            icon="fingerprint"
            color="var(--text)"
            title="Biometría y control parental"
            subtitle="Activa la biometría en la sección Control Parental (filtro +18)."
          />
        )}
        {!tvLayout && linkPage && (
          <SettingsRow
            icon="live"
            title="Vincular Smart TV"
            subtitle={`Conecta ${typedAddress(linkPage)}/tv en tu tele y escanea el código`}
            onSelect={() => void openLinkTv(linkPage)}
          />
        )}
      </SettingsSectionCard>
      <AccountActions />
    </>
  )
})

/**
 * Copies the text it is given, which is the same string that the row displays.
 */
const CopyButton = ({ text }: { text: string }) => {
  const { device } = useAppObjects()
  const copy = async () => {
    // Awaited before the message, so that success is reported only once the clipboard has been
    // written.
    await writeClipboard(device.platform, text)
    replaceSnackBar('ID copiado al portapapeles', { icon: 'success' })
  }
  return (
    <FocusTarget className={styles.copy} label="copy_device_id" aria-label="Copiar ID" onSelect={copy}>
      <Icon name="copy" size={18} />
    </FocusTarget>
  )
}

/**
 * Neither action needs a dialog at this level. `confirmSignOut` asks once, while `deleteAccount`
 * asks twice and first requires the PIN if the parental lock is enabled and has one. The handlers
 * discard the promises, so the rows don't wait for the result.
 */
const AccountActions = observer(() => {
  const app = useAppObjects()
  return (
    <div className={styles.actions}>
      <SettingsSectionCard>
        <SettingsRow
          icon="signOut"
          color="#ff5252"
          title={bilingual('Cerrar sesión', 'Sign out')}
          trailing={false}
          onSelect={() => void confirmSignOut(app)}
        />
        <SettingsRow
          icon="delete"
          color="#e05a5a"
          title={bilingual('Eliminar cuenta', 'Delete account')}
          subtitle="Borra permanentemente tu cuenta y datos personales"
          trailing={false}
          onSelect={() => void deleteAccount(app)}
        />
      </SettingsSectionCard>
    </div>
  )
})

/**
 * Asks before ending the session. Unlike `deleteAccount`, it doesn't itself remove lists,
 * downloads or the remembered e-mail address.
 */
async function confirmSignOut({ device }: AppObjects) {
  // Used for both the title and the confirming button, so the two match in either language.
  const signOut = bilingual('Cerrar sesión', 'Sign out')
  const isMeant = await showConfirmDialog({
    title: signOut,
    message: bilingual('¿Cerrar sesión?', 'Sign out?'),
    confirm: signOut,
    cancel: bilingual('Cancelar', 'Cancel'),
    destructive: true,
  })
  // Any falsy answer leaves the user signed in.
  if (isMeant) await device.account.signOut()
}

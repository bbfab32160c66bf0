/*
 * Shows the parental switches and runs the steps that must precede each change. Each handler asks
 * for what it needs, a PIN or a biometric check, and returns early without saving if that is not
 * given. The switches display the stored state rather than the user's press, so an abandoned
 * change leaves them as they were. The rows for biometrics and for changing the PIN exist only
 * while the control is enabled.
 */
import { observer } from 'mobx-react-lite'
import { authenticateWithBiometrics, canUseBiometrics } from '../parental/authenticateWithBiometrics'
import { knowsPin } from '../parental/knowsPin'
import { showParentalPinDialog } from '../parental/showParentalPinDialog'
import { AppDialog } from '../ui/dialogs'
import { openDialog, replaceSnackBar } from '../ui/routes'
import { SettingsSectionCard, SettingsSectionHeader } from '../ui/rows/SettingsCard'
import { SettingsRow, SettingsSwitchRow } from '../ui/rows/SettingsRow'
import { type AppObjects, useAppObjects } from '../window/AppObjects'

/**
 * Settings for parental control: the PIN for playing adult content, and biometrics, which can replace the PIN and also
 * lock the settings. Adult titles always stay visible in the catalog.
 */
export const ParentalSection = observer(() => {
  const app = useAppObjects()
  const { parental, preferences } = app.catalog
  const { isEnabled } = parental
  const { biometricEnabled } = preferences
  return (
    <>
      <SettingsSectionHeader title="Control Parental" />
      <SettingsSectionCard>
        <SettingsSwitchRow
          icon="family"
          title="Bloqueo de reproducción +18"
          subtitle={
            isEnabled
              ? 'Activo: pide PIN al reproducir contenido adulto'
              : 'Inactivo: reproduce sin PIN (el catálogo siempre es visible)'
          }
          value={isEnabled}
          onChange={value => void (value ? switchOn(app) : switchOff(app))}
        />
        {isEnabled && (
          <SettingsSwitchRow
            icon="fingerprint"
            title="Usar Biometría (huella / Face ID)"
            subtitle={
              biometricEnabled
                ? 'Activa: protege Ajustes y contenido adulto'
                : 'Inactiva: solo se usará el PIN parental'
            }
            value={biometricEnabled}
            onChange={value => void changeBiometrics(app, value)}
          />
        )}
        {isEnabled && (
          <SettingsRow
            icon="lock"
            title="Cambiar PIN"
            subtitle="Modifica el PIN de control parental"
            onSelect={() => void changeParentalPin(app)}
          />
        )}
      </SettingsSectionCard>
    </>
  )
})

async function switchOn({ catalog: { parental } }: AppObjects) {
  // A PIN can exist while the control is off; it is then used again without asking for a new one.
  if (parental.hasPin) return parental.setParentalControl(true)
  const pin = await showParentalPinDialog('Crear PIN Parental', { confirm: true })
  if (pin === undefined) return
  // The new PIN is handed over in the same call that enables the control, so enabling does not
  // come before the PIN.
  await parental.setParentalControl(true, pin)
  replaceSnackBar('Control parental activado', { icon: 'success' })
}

async function switchOff(app: AppObjects) {
  // The PIN is asked for before the control is lifted; otherwise anyone at the settings could
  // switch it off.
  if (!(await knowsPin(app, 'Introduce el PIN para desactivar'))) return
  await app.catalog.parental.setParentalControl(false)
  replaceSnackBar('Control parental desactivado', { icon: 'success' })
}

async function changeParentalPin(app: AppObjects) {
  // The current PIN must be known before the dialog for the new one opens. Cancelling either step
  // keeps the old PIN.
  if (!(await knowsPin(app, 'PIN actual'))) return
  const pin = await showParentalPinDialog('Nuevo PIN (4 dígitos)', { confirm: true })
  if (pin === undefined) return
  // The control is already on when this row can be pressed, so true keeps it that way while the
  // PIN is replaced.
  await app.catalog.parental.setParentalControl(true, pin)
  replaceSnackBar('PIN actualizado', { icon: 'success' })
}

async function changeBiometrics(app: AppObjects, value: boolean) {
  // Turning biometrics on takes two steps: the device must support them, and then the user must
  // pass a check. Asking in this order avoids starting a check that cannot work.
  if (value && !(await canUseBiometrics(app))) return tellOfMissingBiometrics()
  if (value) {
    const result = await authenticateWithBiometrics(app, 'Activa el desbloqueo biométrico')
    if (result === 'lockedOut') {
      replaceSnackBar('Demasiados intentos de huella, usa tu PIN de seguridad', { durationMs: 3000 })
    }
    // Being locked out has its own message above and then also ends here. Other unsuccessful
    // results end without a message, and the preference stays unchanged.
    if (result !== 'success') return
  }
  await app.catalog.updateUserPreferences({ biometricEnabled: value })
}

async function tellOfMissingBiometrics() {
  const title = 'Biometría no disponible'
  await openDialog<void>(
    close => (
      <AppDialog
        title={title}
        message="No se detectó hardware biométrico o no tienes huellas registradas en el sistema"
        actions={[{ label: 'Aceptar', onSelect: () => close(), primary: true, autofocus: true }]}
      />
    ),
    { label: title },
  )
}

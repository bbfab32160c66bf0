import { useState } from 'react'
import type { DeviceLockApi } from '../../device/api'
import { AppDialog } from '../ui/dialogs'
import { FocusNode } from '../ui/focus'
import { PinField } from '../ui/forms/PinField'
import { PinPad } from '../ui/forms/PinPad'
import { type Close, openDialog } from '../ui/routes'
import type { AppObjects } from '../window/AppObjects'
import { bilingual } from '../window/language'

export type BiometricAuthResult = 'success' | 'cancelledOrFailed' | 'lockedOut'

type Device = Pick<AppObjects, 'device'>

/** Whether the device can recognise its owner. */
export const canUseBiometrics = ({ device }: Device): Promise<boolean> =>
  device.platform.deviceLock.isEnrolled().catch(() => false)

/** Asks for the device code, which stands in for a fingerprint. The dialog shows the `reason`. */
export async function authenticateWithBiometrics(
  { device }: Device,
  reason: string,
): Promise<BiometricAuthResult> {
  const { deviceLock } = device.platform
  if (!(await canUseBiometrics({ device }))) return 'cancelledOrFailed'
  if (await deviceLock.isLockedOut()) return 'lockedOut'
  const result = await openDialog<BiometricAuthResult>(
    close => <DeviceLockDialog reason={reason} lock={deviceLock} close={close} />,
    { label: reason },
  )
  return result ?? 'cancelledOrFailed'
}

interface Props {
  reason: string
  lock: DeviceLockApi
  close: Close<BiometricAuthResult>
}

const DeviceLockDialog = ({ reason, lock, close }: Props) => {
  const [code, setCode] = useState('')
  const [isWrong, setWrong] = useState(false)
  const [accept] = useState(() => new FocusNode('device_code_accept'))
  const enter = (text: string) => {
    setCode(text)
    setWrong(false)
  }
  const tryCode = async () => {
    if (await lock.opensWith(code)) return close('success')
    if (await lock.isLockedOut()) return close('lockedOut')
    setCode('')
    setWrong(true)
  }
  return (
    <AppDialog
      plain
      icon="fingerprint"
      title={bilingual('Desbloquea el dispositivo', 'Unlock the device')}
      content={
        <div style={{ display: 'grid', gap: 14 }}>
          {reason}
          <PinField
            label="device_code"
            hint={isWrong ? bilingual('Código incorrecto', 'Wrong code') : bilingual('Código', 'Code')}
            value={code}
            onChange={enter}
            onSubmit={tryCode}
            autofocus
          />
          <PinPad
            onDigit={digit => enter(code + digit)}
            onDelete={() => enter(code.slice(0, -1))}
            accept={accept}
          />
        </div>
      }
      actions={[
        { label: bilingual('Cancelar', 'Cancel'), onSelect: () => close() },
        { label: bilingual('Aceptar', 'OK'), node: accept, onSelect: tryCode, primary: true },
      ]}
    />
  )
}

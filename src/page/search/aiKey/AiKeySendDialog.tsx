/*
 * Asks for a transfer code in a dialog and has the device send the stored key under that code.
 * `openKeySendDialog` waits for the dialog's result and confirms only a successful send. Inside
 * the dialog a failure becomes a text under the field, and the dialog stays open for another try.
 */
import { useState } from 'react'
import { transferCodeLength } from '../../../core/account/transferCodes'
import { errorText } from '../../../core/importLog'
import type { ClaimAnswer } from '../../../device/api'
import { CodeField } from '../../account/codes/CodeField'
import { AppDialog } from '../../ui/dialogs'
import { openDialog, replaceSnackBar } from '../../ui/routes'
import { useAppObjects } from '../../window/AppObjects'
import styles from './AiKeySetupSheet.module.css'

/**
 * Leaves out 'done', which is the success. The type requires a message for each other answer.
 */
const problems: Record<Exclude<ClaimAnswer, 'done'> | 'noKey', string> = {
  noKey: 'No hay clave guardada en este dispositivo.',
  unknown: 'Código no encontrado. Comprueba el código que muestra tu TV.',
  used: 'Este código ya fue usado o ha expirado.',
  expired: 'El código ha expirado. Genera uno nuevo en tu TV.',
}

/** Asks for the code shown on a TV, and sends the stored key to that TV. */
export async function openKeySendDialog() {
  // Only a successful send closes with true; 'Cancelar' closes without a value, so no confirmation
  // follows.
  const isSent = await openDialog<true>(close => <AiKeySendDialog close={close} />, {
    label: 'Enviar clave a tu TV',
  })
  if (isSent) replaceSnackBar('✓ Clave enviada. En unos segundos estará activa en tu TV.')
}

const AiKeySendDialog = ({ close }: { close: (isSent?: true) => void }) => {
  const { device } = useAppObjects()
  const [code, setCode] = useState('')
  const [isSending, setSending] = useState(false)
  const [error, setError] = useState('')
  const canSend = !isSending && code.length === transferCodeLength

  const sendKeyToTv = async () => {
    // The code field can submit too, without going through the button, so the disabled button
    // alone wouldn't stop an incomplete code or a second send.
    if (!canSend) return
    setSending(true)
    setError('')
    // Both outcomes become one value: undefined for success, otherwise the text to show. A
    // rejected request is turned into text here, so it doesn't leave `isSending` stuck on true.
    const problem = await device.account.handOvers.sendAiKey(code).then(
      answer => (answer === 'done' ? undefined : problems[answer]),
      failure => `Error de conexión: ${errorText(failure)}`,
    )
    // `isSending` stays true on this path, so nothing can be sent again while the dialog closes.
    if (!problem) return close(true)
    // The typed code is kept, so the viewer can correct it or simply retry.
    setSending(false)
    setError(problem)
  }
  const type = (typed: string) => {
    setCode(typed)
    // The message was about the previous code, so it goes as soon as the code is edited.
    setError('')
  }
  return (
    <AppDialog
      title="Enviar clave a tu TV"
      content={
        <>
          En tu TV abre Ajustes › Inteligencia Artificial › Configurar clave API. Introduce aquí el código de
          6 caracteres que aparece en pantalla.
          <div className={styles.code}>
            <CodeField
              value={code}
              onChange={type}
              onSubmit={sendKeyToTv}
              hint="——————"
              disabled={isSending}
              autofocus
            />
          </div>
          {error && (
            <p className={styles.error} role="alert">
              {error}
            </p>
          )}
        </>
      }
      actions={[
        { label: 'Cancelar', onSelect: () => close(), disabled: isSending },
        { label: 'Enviar', onSelect: sendKeyToTv, primary: true, disabled: !canSend, busy: isSending },
      ]}
    />
  )
}

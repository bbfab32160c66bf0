import { useState } from 'react'
import { AppDialog } from '../ui/dialogs'
import { FocusNode } from '../ui/focus'
import { PinField } from '../ui/forms/PinField'
import { PinPad } from '../ui/forms/PinPad'
import { type Close, openDialog, replaceSnackBar } from '../ui/routes'

const pinLength = 4

/** Asks for a PIN, twice if it is a new one. Returns undefined if the dialog is cancelled. */
export const showParentalPinDialog = (title: string, { confirm = false } = {}): Promise<string | undefined> =>
  openDialog<string>(close => <ParentalPinDialog title={title} confirm={confirm} close={close} />, {
    label: title,
  })

interface Props {
  title: string
  confirm: boolean
  close: Close<string>
}

const ParentalPinDialog = ({ title, confirm, close }: Props) => {
  const [pin, setPin] = useState('')
  const [repeated, setRepeated] = useState('')
  const [second] = useState(() => new FocusNode('pin_repeated'))
  const [acceptance] = useState(() => new FocusNode('pin_accept'))
  const accept = () => {
    const entered = pin.trim()
    if (entered.length !== pinLength) return refusePin('El PIN debe tener exactamente 4 dígitos')
    if (confirm && repeated.trim() !== entered) return refusePin('Los PINs no coinciden')
    close(entered)
  }
  // When the first field is full, the pad continues in the second. Deleting goes back the same way.
  const addDigit = (digit: string) => {
    if (pin.length < pinLength) setPin(pin + digit)
    else if (confirm && repeated.length < pinLength) setRepeated(repeated + digit)
  }
  const deleteDigit = () => (repeated ? setRepeated(repeated.slice(0, -1)) : setPin(pin.slice(0, -1)))
  return (
    <AppDialog
      plain
      title={title}
      content={
        <div style={{ display: 'grid', gap: 12 }}>
          <PinField
            label="pin"
            hint="••••"
            value={pin}
            onChange={setPin}
            onSubmit={confirm ? () => second.focus() : accept}
            maxLength={pinLength}
            autofocus
          />
          {confirm && (
            <PinField
              node={second}
              hint="Confirmar ••••"
              value={repeated}
              onChange={setRepeated}
              onSubmit={accept}
              maxLength={pinLength}
            />
          )}
          <PinPad onDigit={addDigit} onDelete={deleteDigit} accept={acceptance} />
        </div>
      }
      actions={[
        { label: 'Cancelar', onSelect: () => close() },
        { label: 'Aceptar', node: acceptance, onSelect: accept, primary: true },
      ]}
    />
  )
}

/** Shows why a PIN wasn't accepted. */
export const refusePin = (text: string) => replaceSnackBar(text, { icon: 'error', error: true })

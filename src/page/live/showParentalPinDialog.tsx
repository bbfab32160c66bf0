import { useState } from 'react'
import { AppDialog } from '../ui/dialogs'
import { FocusNode, onKeys, useFocusTarget } from '../ui/focus'
import { type Close, openDialog, replaceSnackBar } from '../ui/routes'
import styles from './showParentalPinDialog.module.css'

const pinLength = 4

/** Asks for a PIN, twice when it is a new one; undefined when the dialog was left without it. */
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
  const accept = () => {
    const entered = pin.trim()
    if ([...entered].length !== pinLength) return refuse('El PIN debe tener exactamente 4 dígitos')
    if (confirm && repeated.trim() !== entered) return refuse('Los PINs no coinciden')
    close(entered)
  }
  return (
    <AppDialog
      plain
      title={title}
      content={
        <div className={styles.fields}>
          <PinField
            label="pin"
            hint="••••"
            value={pin}
            onChange={setPin}
            onSubmit={confirm ? () => second.focus() : accept}
            autofocus
          />
          {confirm && (
            <PinField
              node={second}
              hint="Confirmar ••••"
              value={repeated}
              onChange={setRepeated}
              onSubmit={accept}
            />
          )}
        </div>
      }
      actions={[
        { label: 'Cancelar', onPressed: () => close() },
        { label: 'Aceptar', onPressed: accept, primary: true },
      ]}
    />
  )
}

const refuse = (text: string) => replaceSnackBar(text, { icon: 'error', error: true })

interface PinFieldProps {
  label?: string
  node?: FocusNode
  hint: string
  value: string
  onChange: (pin: string) => void
  onSubmit: () => void
  autofocus?: boolean
}

const PinField = ({ hint, value, onChange, onSubmit, ...focus }: PinFieldProps) => (
  <input
    {...useFocusTarget({ ...focus, onKey: onKeys({ ok: onSubmit }) })}
    className={styles.field}
    type="password"
    inputMode="numeric"
    autoComplete="off"
    maxLength={pinLength}
    aria-label={hint}
    placeholder={hint}
    value={value}
    onChange={event => onChange(event.target.value)}
  />
)

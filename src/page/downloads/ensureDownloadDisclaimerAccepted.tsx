import { useState } from 'react'
import type { Preferences } from '../../core/preferences'
import { AppDialog } from '../ui/dialogs'
import { FocusTarget } from '../ui/focus'
import { Icon } from '../ui/icons/Icon'
import { type Close, openDialog } from '../ui/routes'
import { useDeviceLayout } from '../window/layout'
import { acceptDownloadDisclaimer, downloadNotice } from './downloadNotice'
import styles from './downloads.module.css'

/**
 * Asks the viewer to accept responsibility for what they download, unless they have already accepted it. Returns true
 * if it is accepted.
 */
export async function ensureDownloadDisclaimerAccepted(preferences: Preferences): Promise<boolean> {
  if (downloadNotice(preferences).isAccepted) return true
  const isAccepted = await openDialog<boolean>(close => <Disclaimer close={close} />, {
    label: title,
    dismissible: false,
  })
  if (isAccepted) await acceptDownloadDisclaimer(preferences)
  return isAccepted === true
}

const title = 'Aviso de Responsabilidad de Descargas (v2)'

const points = [
  [
    'Propiedad del Contenido',
    'El usuario es el único responsable de asegurar que tiene los derechos legales para descargar y almacenar el contenido solicitado.',
  ],
  ['Uso Personal', 'Las descargas están destinadas exclusivamente para uso personal y privado.'],
  [
    'Exención de Responsabilidad',
    'El desarrollador de esta aplicación no aloja, controla ni supervisa el contenido de fuentes externas y se exime de toda responsabilidad por el uso indebido o posibles infracciones de derechos de autor.',
  ],
] as const

const Disclaimer = ({ close }: { close: Close<boolean> }) => {
  const [isChecked, setChecked] = useState(false)
  const { tvLayout } = useDeviceLayout()
  return (
    <AppDialog
      title={title}
      content={
        <div className={styles.disclaimer}>
          <p>
            Esta aplicación proporciona una herramienta técnica de descarga para facilitar el visionado sin
            conexión. Al utilizar esta función, usted reconoce y acepta que:
          </p>
          <ul>
            {points.map(([label, text]) => (
              <li key={label}>
                <b>{label}</b>: {text}
              </li>
            ))}
          </ul>
        </div>
      }
      condition={
        <FocusTarget
          label="download_disclaimer"
          className={styles.check}
          role="checkbox"
          aria-checked={isChecked}
          onSelect={() => setChecked(!isChecked)}
        >
          <span>{isChecked && <Icon name="done" size={14} />}</span>
          He leído y acepto que soy el único responsable del uso de esta función.
        </FocusTarget>
      }
      actions={[
        { label: 'Cancelar', onSelect: () => close(false), autofocus: tvLayout },
        { label: 'Continuar', onSelect: () => close(true), primary: true, disabled: !isChecked },
      ]}
    />
  )
}

import { observer } from 'mobx-react-lite'
import { useEffect, useState } from 'react'
import { CodeView } from '../../account/codes/CodeView'
import { ShownCode } from '../../account/codes/ShownCode'
import { FormActionButton } from '../../ui/forms/FormActionButton'
import { Icon } from '../../ui/icons/Icon'
import type { IconName } from '../../ui/icons/icons'
import { SettingsRow, SettingsSwitchRow } from '../../ui/rows/SettingsRow'
import { ProgressRing } from '../../ui/states/ProgressRing'
import { useAppObjects } from '../../window/AppObjects'
import styles from './AiKeySetupSheet.module.css'
import { removeAiKey } from './removeAiKey'
import type { SheetProps } from './SheetProps'

/** For TVs: shows the options for the stored key, or a code to enter on a phone or tablet, which then sends its key. */
export const TvKeyView = observer(({ close }: Pick<SheetProps, 'close'>) => {
  const app = useAppObjects()
  const { hasValidKey, isExpansionEnabled } = app.aiStatus
  // Stays true when the key arrives, so that the user sees the confirmation, not the options.
  const [isReceiving, setReceiving] = useState(!hasValidKey)
  if (isReceiving) return <KeyReception close={close} />
  return (
    <>
      <h2 className={styles.title}>
        Modo IA <span className={styles.badge}>Clave activa</span>
      </h2>
      <SettingsSwitchRow
        icon="assistant"
        title="Usar Gemini en búsquedas"
        subtitle={
          isExpansionEnabled ? 'Gemini interpreta tus frases de búsqueda.' : 'Pausado — solo búsqueda local.'
        }
        value={isExpansionEnabled}
        onChange={isEnabled => void app.aiStatus.setExpansionEnabled(isEnabled)}
      />
      <SettingsRow icon="devices" title="Actualizar clave desde móvil" onSelect={() => setReceiving(true)} />
      <SettingsRow
        icon="delete"
        color="var(--destructive)"
        title="Quitar clave de este dispositivo"
        trailing={false}
        onSelect={() => void removeAiKey(app, close)}
      />
    </>
  )
})

const KeyReception = observer(({ close }: { close: () => void }) => {
  const { device } = useAppObjects()
  const [shown] = useState(
    () => new ShownCode<true>(listener => device.account.handOvers.receiveAiKey(listener)),
  )
  useEffect(() => {
    shown.renew()
    return shown.end
  }, [shown])
  const { state } = shown
  // Deletes an expired code immediately. Anyone who enters it after that is told that there is no such code.
  useEffect(() => {
    if (state.phase === 'expired') shown.end()
  }, [shown, state])

  switch (state.phase) {
    case 'received':
      return (
        <Outcome
          icon="success"
          title="¡IA activada!"
          text="Gemini ya potencia tus búsquedas en este dispositivo."
          action="Listo"
          onSelect={close}
        />
      )
    case 'expired':
      return (
        <Outcome
          icon="waiting"
          title="Código expirado"
          text={'El código caducó sin que se enviara la clave.\nGenera uno nuevo e inténtalo de nuevo.'}
          action="Generar nuevo código"
          onSelect={shown.renew}
        />
      )
    case 'failed':
      return (
        <Outcome
          icon="cloudOff"
          title="Error de conexión"
          text={state.step === 'user' ? 'Inicia sesión en esta TV.' : state.reason}
          action="Reintentar"
          onSelect={shown.renew}
        />
      )
    default:
      return <SentFromPhone code={state.phase === 'waiting' ? state : undefined} />
  }
})

const SentFromPhone = ({ code }: { code: { code: string; secondsLeft: number } | undefined }) => (
  <>
    <h2 className={styles.title}>Activar IA en tu TV</h2>
    <p className={styles.text}>Usa la app en tu móvil para enviar tu clave de forma segura.</p>
    <div className={styles.reception}>
      <div className={styles.tvCode}>
        <CodeView
          code={code?.code ?? ''}
          secondsLeft={code?.secondsLeft ?? 180}
          caption="Código válido por"
        />
      </div>
      <ol className={styles.steps}>
        <li>Abre Telvane en tu móvil o tablet</li>
        <li>Ve a Ajustes › Configurar clave API › Enviar clave a mi TV</li>
        <li>Introduce este código y confirma</li>
      </ol>
    </div>
    <p className={styles.waiting}>
      <ProgressRing size={16} />
      {code ? 'Esperando confirmación desde el móvil…' : 'Generando código…'}
    </p>
  </>
)

interface OutcomeProps {
  icon: IconName
  title: string
  text: string
  action: string
  onSelect: () => void
}

const Outcome = ({ icon, title, text, action, onSelect }: OutcomeProps) => (
  <div className={styles.outcome} role="status">
    <Icon name={icon} size={44} color="var(--accent)" />
    <h2 className={styles.title}>{title}</h2>
    <p className={styles.text}>{text}</p>
    <div className={styles.action}>
      <FormActionButton key={action} label={action} onSelect={onSelect} autofocus />
    </div>
  </div>
)

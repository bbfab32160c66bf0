import { observer } from 'mobx-react-lite'
import { useState } from 'react'
import { typedAddress } from '../../../core/addresses/typedAddress'
import { errorText } from '../../../core/importLog'
import { geminiKeyPrefix } from '../../../core/search/geminiKey'
import { FormActionButton } from '../../ui/forms/FormActionButton'
import { FormField } from '../../ui/forms/FormField'
import { TextButton } from '../../ui/forms/TextButton'
import { Icon } from '../../ui/icons/Icon'
import { replaceSnackBar } from '../../ui/routes'
import { SettingsSwitchRow } from '../../ui/rows/SettingsRow'
import { type AppObjects, useAppObjects } from '../../window/AppObjects'
import { openKeySendDialog } from './AiKeySendDialog'
import styles from './AiKeySetupSheet.module.css'
import { removeAiKey } from './removeAiKey'
import type { SheetProps } from './SheetProps'

/** Minimum length of a key. Its format is checked when it is saved. */
const leastLength = 11

/** Lets the user paste, type, pause, replace or remove the key, or send it to a TV. */
export const KeyView = observer(({ keyPage, canHandOver, close }: SheetProps) => {
  const app = useAppObjects()
  const { hasValidKey, isExpansionEnabled } = app.aiStatus
  const [text, setText] = useState('')
  const [isSaving, setSaving] = useState(false)
  const key = text.trim()
  const save = async () => {
    if (key.length < leastLength || isSaving) return
    setSaving(true)
    if (await saveAiKeyAndEnable(app, key)) close()
    else setSaving(false)
  }
  return (
    <>
      <h2 className={styles.title}>Activar IA avanzada</h2>
      <p className={styles.text}>
        Conecta Google Gemini para que el buscador entienda lo que pides, aunque no sepas el nombre exacto del
        canal o la película.
      </p>
      <p className={styles.note}>
        <Icon name="lock" size={18} />
        Tu clave se guarda solo en este dispositivo. Nunca pasa por nuestros servidores.
      </p>
      {hasValidKey ? (
        <div className={styles.switch}>
          <SettingsSwitchRow
            icon="assistant"
            title="Gemini activo"
            subtitle={
              isExpansionEnabled
                ? 'El buscador usa Gemini para entender tus frases.'
                : 'Pausado. La clave sigue guardada.'
            }
            value={isExpansionEnabled}
            onChange={isEnabled => void app.aiStatus.setExpansionEnabled(isEnabled)}
          />
        </div>
      ) : (
        <HowToActivate keyPage={keyPage} />
      )}
      <div className={styles.field}>
        <FormField
          label={hasValidKey ? 'Sustituir clave API' : `Pegar clave API (${geminiKeyPrefix}…)`}
          hint={`${geminiKeyPrefix}…`}
          kind="password"
          icon="lock"
          value={text}
          onChange={setText}
          onSubmit={save}
          submitKey="done"
        />
      </div>
      <FormActionButton
        label={hasValidKey ? 'Guardar nueva clave' : 'Activar IA'}
        busy={isSaving}
        onSelect={key.length >= leastLength ? save : undefined}
      />
      {hasValidKey && (
        <div className={styles.more}>
          {canHandOver && (
            <FormActionButton
              label="Enviar clave a mi TV"
              icon="live"
              variant="outlined"
              onSelect={openKeySendDialog}
            />
          )}
          <div className={styles.remove}>
            <TextButton
              label="Quitar clave de este dispositivo"
              tone="destructive"
              onSelect={() => void removeAiKey(app, close)}
            />
          </div>
        </div>
      )}
    </>
  )
})

const HowToActivate = ({ keyPage }: { keyPage: string }) => (
  <>
    <h3 className={styles.heading}>Cómo activarlo</h3>
    <ol className={styles.steps}>
      <li>
        Desde tu navegador, ve a <b>{typedAddress(keyPage)}</b> y crea una clave API gratuita.
      </li>
      <li>Copia la clave (empieza por {geminiKeyPrefix}…) y pégala en el campo de abajo.</li>
      <li>Pulsa "Activar". La clave se guarda solo en tu dispositivo.</li>
    </ol>
  </>
)

async function saveAiKeyAndEnable({ device, aiStatus }: AppObjects, key: string): Promise<boolean> {
  try {
    await device.search.saveUserGeminiKey(key)
    await aiStatus.setExpansionEnabled(true)
  } catch (error) {
    // If the format of the key is invalid, the error already has a message for the user. Otherwise, saving failed.
    replaceSnackBar(errorText(error), { error: true })
    return false
  }
  replaceSnackBar('✓ IA activada. Gemini potenciará tus búsquedas.')
  return true
}

import { observer } from 'mobx-react-lite'
import { TvFocusHighlight } from '../ui/focus'
import { Icon } from '../ui/icons/Icon'
import { ProgressRing } from '../ui/states/ProgressRing'
import type { SettingsLock } from './SettingsLock'
import styles from './SettingsLockView.module.css'

/** Shown instead of the settings until the device's owner unlocks them. */
export const SettingsLockView = observer(({ lock }: { lock: SettingsLock }) => (
  <div className={styles.view}>
    <Icon className={styles.sign} name="fingerprint" size={72} />
    <h2 className={styles.title}>Ajustes protegidos</h2>
    <p className={styles.text}>Usa tu huella o Face ID para acceder</p>
    <TvFocusHighlight
      className={styles.place}
      borderRadius={14}
      label="settings_unlock"
      onSelect={lock.unlock}
      disabled={lock.isVerifying}
      autofocus
    >
      <div className={styles.button}>
        {lock.isVerifying ? (
          <ProgressRing size={18} color="currentColor" />
        ) : (
          <Icon name="fingerprint" size={20} />
        )}
        {lock.isVerifying ? 'Verificando...' : 'Desbloquear'}
      </div>
    </TvFocusHighlight>
  </div>
))

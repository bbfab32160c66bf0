import { observer } from 'mobx-react-lite'
import { KeyHintChip } from '../../ui/frame'
import { Icon } from '../../ui/icons/Icon'
import type { SpokenPhrase } from '../../ui/voice/SpokenPhrase'
import styles from './VoiceCover.module.css'

/** Covers the whole screen while the user is entering a title by voice. The screen below still handles the keys. */
export const VoiceCover = observer(({ spoken: { phase, words } }: { spoken: SpokenPhrase }) => (
  <div className={styles.cover} role="status" data-phase={phase}>
    <div className={styles.sign}>
      <Icon name={phase === 'listening' ? 'microphone' : 'waiting'} size={36} />
    </div>
    <p className={styles.state}>{phase === 'listening' ? 'Escuchando…' : 'Procesando…'}</p>
    <p className={styles.words}>{words && `"${words}"`}</p>
    <div className={styles.keys}>
      <KeyHintChip keyLabel="OK" label="Confirmar" />
      <KeyHintChip keyLabel="←" label="Cancelar" />
    </div>
  </div>
))

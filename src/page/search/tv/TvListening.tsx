import { observer } from 'mobx-react-lite'
import { Icon } from '../../ui/icons/Icon'
import type { SpokenPhrase } from '../../ui/voice/SpokenPhrase'
import styles from './TvListening.module.css'

/** Covers the search while it listens. The search screen behind still handles the keys. */
export const TvListening = observer(({ spoken }: { spoken: SpokenPhrase }) => (
  <div className={styles.cover} role="status">
    <div className={styles.badge}>
      <Icon name="microphone" size={32} />
    </div>
    <p className={styles.words}>{spoken.words ? `"${spoken.words}"` : 'Escuchando…'}</p>
    <p className={styles.hint}>{'OK · buscar   ·   Atrás · cancelar'}</p>
  </div>
))

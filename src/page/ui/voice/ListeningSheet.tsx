import { observer } from 'mobx-react-lite'
import { bilingual } from '../../window/language'
import { FocusScope } from '../focus'
import { FormActionButton } from '../forms/FormActionButton'
import { hapticMedium, hapticSelection } from '../haptics'
import { Icon } from '../icons/Icon'
import { ProgressLine } from '../states/ProgressLine'
import styles from './ListeningSheet.module.css'

interface Props {
  /** The microphone is open. */
  listening: boolean
  /** The phrase is complete, and the player is processing the request. */
  searching: boolean
  /** Words recognised so far. */
  words: string
  status: string
  onCancel: () => void
  /** Ends the phrase and searches for it. */
  onFinish: () => void
}

/** Covers the screen while a spoken request is being heard and then answered. */
export const ListeningSheet = observer(
  ({ listening, searching, words, status, onCancel, onFinish }: Props) => {
    const cancel = () => {
      hapticSelection()
      onCancel()
    }
    const finish = () => {
      hapticMedium()
      onFinish()
    }
    return (
      <div className={styles.cover}>
        <FocusScope label="listening" className={styles.card}>
          {searching ? <Thinking /> : <Microphone />}
          <h2 className={styles.title}>
            {searching
              ? bilingual('Interpretando tu petición...', 'Interpreting your request...')
              : bilingual('Escuchando...', 'Listening...')}
          </h2>
          <p className={styles.status}>{status}</p>
          <p className={styles.words} data-none={!words || undefined}>
            {words ||
              bilingual(
                'Tu frase aparecerá aquí en tiempo real...',
                'Your phrase will appear here in real time...',
              )}
          </p>
          <div className={styles.buttons}>
            <FormActionButton
              variant="outlined"
              label={bilingual('Cancelar', 'Cancel')}
              onSelect={searching ? undefined : cancel}
            />
            <FormActionButton
              label={searching ? bilingual('Pensando...', 'Thinking...') : bilingual('Terminar', 'Done')}
              onSelect={listening && !searching ? finish : undefined}
            />
          </div>
        </FocusScope>
      </div>
    )
  },
)

const Microphone = () => (
  <div className={styles.microphone}>
    <Icon name="microphone" size={56} />
  </div>
)

const Thinking = () => (
  <>
    <div className={styles.ring}>
      <Icon name="assistant" size={28} />
    </div>
    <div className={styles.line}>
      <ProgressLine />
    </div>
  </>
)

import { observer } from 'mobx-react-lite'
import { HeaderIconButton } from '../frame'
import styles from './MicrophoneButton.module.css'
import type { VoiceInput } from './VoiceInput'

/** Searches by voice; pulses while listening. */
export const MicrophoneButton = observer(({ voice }: { voice: VoiceInput }) => (
  <div className={voice.isListening ? styles.listening : undefined}>
    <HeaderIconButton
      icon={voice.isListening ? 'listening' : 'microphone'}
      tooltip={voice.isListening ? 'Detener búsqueda por voz' : 'Búsqueda por voz'}
      onSelect={() => void voice.toggle()}
    />
  </div>
))

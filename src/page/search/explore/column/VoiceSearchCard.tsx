/*
 * Provides the microphone button and the status line that goes with it, both reading the same
 * ExploreState. The button reports a tap through onSelect and leaves starting the search to the
 * caller, while its look follows the listening and waiting flags.
 */
import { observer } from 'mobx-react-lite'
import { FocusTarget } from '../../../ui/focus'
import { hapticLight } from '../../../ui/haptics'
import { Icon } from '../../../ui/icons/Icon'
import { CrossFade } from '../../../ui/motion'
import { ProgressRing } from '../../../ui/states/ProgressRing'
import type { ExploreState } from '../ExploreState'
import styles from './VoiceSearchCard.module.css'

/** The large microphone button. */
export const VoiceSearchCard = observer(
  ({ explore, onSelect }: { explore: ExploreState; onSelect: () => void }) => {
    const { isListening, isWaitingShown } = explore
    const select = () => {
      hapticLight()
      onSelect()
    }
    return (
      <FocusTarget
        label="explore_microphone"
        className={styles.card}
        data-state={isListening ? 'listening' : undefined}
        aria-label="Buscar por voz"
        aria-description="Abre el reconocimiento de voz para buscar en tu catálogo"
        onSelect={select}
      >
        {isWaitingShown ? (
          <ProgressRing />
        ) : (
          <Icon name="microphone" className={styles.microphone} size={42} />
        )}
      </FocusTarget>
    )
  },
)

export const ExploreStatusLine = observer(({ explore }: { explore: ExploreState }) => {
  // The text also serves as the id of the fade, so the id changes exactly when the text does.
  const text = statusOf(explore)
  return (
    <CrossFade id={text} ms={300} className={styles.status}>
      {text}
    </CrossFade>
  )
})

/**
 * The order sets the priority: listening and searching outrank the mode. Outside genre mode, the
 * query drama is shown in quotes, and an empty query gives the hint about how to search.
 */
function statusOf({ isListening, isSearching, mode, query }: ExploreState): string {
  if (isListening) return 'Escuchando...'
  if (isSearching) return 'Buscando en tu catálogo...'
  if (mode === 'genre') return 'Toca el mic para buscar por voz'
  return query ? `"${query}"` : 'Micrófono o búsqueda por texto'
}

/*
 * Renders a toggle whose pressed state and icon come from isActive, while its text comes from use,
 * both read from the shared aiStatus. Selecting it asks aiStatus for the opposite of isActive.
 */
import { observer } from 'mobx-react-lite'
import { FocusTarget } from '../../ui/focus'
import { Icon } from '../../ui/icons/Icon'
import { useAppObjects } from '../../window/AppObjects'
import { type GeminiUse, restingTexts } from '../AiStatus'
import styles from './GeminiStatusChip.module.css'

/**
 * Leaving 'none' out of the key type makes the compiler demand a text for each other state. The
 * early return on 'none' is what lets texts[use] type-check.
 */
const texts: Record<Exclude<GeminiUse, 'none'>, string> = {
  active: 'Gemini activo · búsqueda inteligente',
  resting: restingTexts.reason,
  paused: 'Gemini pausado · toca para activar',
}

/** Shows whether searches use the user's Gemini key, and toggles that. Hidden if there is no key. */
export const GeminiStatusChip = observer(() => {
  const { aiStatus } = useAppObjects()
  const { isActive, use } = aiStatus
  if (use === 'none') return null
  return (
    <FocusTarget
      label="gemini_status"
      className={styles.chip}
      aria-pressed={isActive}
      onSelect={() => void aiStatus.setExpansionEnabled(!isActive)}
    >
      <i />
      <span>{texts[use]}</span>
      <Icon name={isActive ? 'switchOn' : 'switchOff'} size={20} />
    </FocusTarget>
  )
})

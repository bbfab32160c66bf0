import { observer } from 'mobx-react-lite'
import { FocusTarget } from '../../ui/focus'
import { Icon } from '../../ui/icons/Icon'
import { useAppObjects } from '../../window/AppObjects'
import styles from './GeminiStatusChip.module.css'

/** Shows whether searches use the user's Gemini key, and toggles that. Hidden if there is no key. */
export const GeminiStatusChip = observer(() => {
  const { aiStatus } = useAppObjects()
  const { hasValidKey, isActive, isResting } = aiStatus
  if (!hasValidKey) return null
  const active = isResting ? 'Gemini descansa · se busca por nombre' : 'Gemini activo · búsqueda inteligente'
  return (
    <FocusTarget
      label="gemini_status"
      className={styles.chip}
      aria-pressed={isActive}
      onSelect={() => void aiStatus.setExpansionEnabled(!isActive)}
    >
      <i />
      <span>{isActive ? active : 'Gemini pausado · toca para activar'}</span>
      <Icon name={isActive ? 'switchOn' : 'switchOff'} size={20} />
    </FocusTarget>
  )
})

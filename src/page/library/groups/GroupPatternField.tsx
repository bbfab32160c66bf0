import { useFocusTarget } from '../../ui/focus'
import styles from './GroupPatternField.module.css'

interface GroupPatternFieldProps {
  value: string
  onChanged: (text: string) => void
}

/** Text field for the pattern of a new filter, large enough to be read from the sofa. */
export const GroupPatternField = ({ value, onChanged }: GroupPatternFieldProps) => (
  <input
    {...useFocusTarget({ label: 'gf_pattern' })}
    className={styles.field}
    value={value}
    onChange={event => onChanged(event.target.value)}
    placeholder="Escribe patrón..."
    aria-label="Patrón"
    autoComplete="off"
    spellCheck={false}
  />
)

import { observer } from 'mobx-react-lite'
import { formatCount } from '../../window/language'
import { curves } from '../motion'
import styles from './CountUpLabel.module.css'
import { useCountUp } from './useCountUp'

/** A number that counts from its previous value to the new one, initially from 0. */
export const CountUpLabel = observer(
  ({ value, color, suffix = '' }: { value: number; color: string; suffix?: string }) => {
    const shown = useCountUp(value, { ms: 700, curve: curves.easeOutCubic })
    return (
      <div className={styles.label} style={{ color: `color-mix(in srgb, ${color} 75%, transparent)` }}>
        {formatCount(shown)}
        {suffix}
      </div>
    )
  },
)

import { observer } from 'mobx-react-lite'
import { Icon } from '../../ui/icons/Icon'
import type { IconName } from '../../ui/icons/icons'
import styles from './LevelIndicator.module.css'
import { type Level, levelPercent, type ScreenLevels } from './ScreenLevels'

/** Shows the brightness or volume while it changes. */
export const LevelIndicator = observer(({ levels, level }: { levels: ScreenLevels; level: Level }) => {
  if (!levels.shown[level]) return null
  const percent = levelPercent(levels.of(level))
  return (
    <div className={`${styles.level} ${styles[level]}`}>
      <Icon name={iconOf(level, percent)} size={32} color="var(--accent)" />
      {percent}%
    </div>
  )
})

function iconOf(level: Level, percent: number): IconName {
  if (level === 'brightness') return 'brightness'
  return percent > 50 ? 'volume' : percent > 0 ? 'volumeLow' : 'muted'
}

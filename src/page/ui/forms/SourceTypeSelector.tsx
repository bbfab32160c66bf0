import { FocusTarget } from '../focus'
import styles from './SourceTypeSelector.module.css'

interface SourceTypeSelectorProps {
  isM3u: boolean
  onM3u: () => void
  onXtream: () => void
  enabled: boolean
}

/** Selects the type of list to add on phones and tablets. Forms on the TV offer two cards instead. */
export const SourceTypeSelector = ({ isM3u, onM3u, onXtream, enabled }: SourceTypeSelectorProps) => (
  <div className={styles.track} role="radiogroup">
    <FocusTarget
      className={styles.half}
      label="source_m3u"
      role="radio"
      aria-checked={isM3u}
      onSelect={onM3u}
      disabled={!enabled}
    >
      M3U
    </FocusTarget>
    <FocusTarget
      className={styles.half}
      label="source_xtream"
      role="radio"
      aria-checked={!isM3u}
      onSelect={onXtream}
      disabled={!enabled}
    >
      Xtream
    </FocusTarget>
  </div>
)

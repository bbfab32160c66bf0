import styles from './SourceTypeSelector.module.css'

interface SourceTypeSelectorProps {
  isM3u: boolean
  onM3u: () => void
  onXtream: () => void
  enabled: boolean
}

/** Selects the type of list to add. For finger and mouse; forms on the TV offer two cards instead. */
export const SourceTypeSelector = ({ isM3u, onM3u, onXtream, enabled }: SourceTypeSelectorProps) => (
  <div className={styles.track} role="radiogroup" aria-disabled={!enabled || undefined}>
    <div className={styles.half} role="radio" aria-checked={isM3u} onClick={enabled ? onM3u : undefined}>
      M3U
    </div>
    <div className={styles.half} role="radio" aria-checked={!isM3u} onClick={enabled ? onXtream : undefined}>
      Xtream
    </div>
  </div>
)

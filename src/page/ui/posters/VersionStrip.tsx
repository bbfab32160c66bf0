import type { StreamItem } from '../../../core/catalog'
import { TvVersionTile } from '../buttons'
import type { FocusNode } from '../focus'
import styles from './VersionStrip.module.css'

interface VersionStripProps {
  versions: readonly StreamItem[]
  current: Pick<StreamItem, 'id'>
  nodeFor: (index: number) => FocusNode
  onSelect: (version: StreamItem) => void
  onUp: () => void
  onDown: () => void
}

/** All versions of a title or channel, in different qualities and languages. Hidden if there is only one. */
export const VersionStrip = ({ versions, current, nodeFor, onSelect, onUp, onDown }: VersionStripProps) => {
  if (versions.length < 2) return null
  return (
    <div>
      <div className={styles.heading}>VERSIONES ({versions.length})</div>
      <div className={styles.tiles}>
        {versions.map((version, index) => (
          <TvVersionTile
            key={version.id}
            item={version}
            node={nodeFor(index)}
            selected={version.id === current.id}
            onSelect={() => onSelect(version)}
            onUp={onUp}
            onDown={onDown}
          />
        ))}
      </div>
    </div>
  )
}

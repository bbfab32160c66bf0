import type { StreamItem } from '../../../core/catalog'
import { versionQualityLabel } from '../../../core/titles/quality'
import { type FocusNode, FocusTarget, onKeys } from '../focus'
import styles from './TvVersionTile.module.css'

interface Props {
  item: Pick<StreamItem, 'qualityTag' | 'resolution' | 'languageTag' | 'categoryName'>
  node: FocusNode
  /** True for the version being shown. */
  selected: boolean
  onSelect: () => void
  onUp: () => void
  onDown: () => void
}

/** One of several streams of a title or channel, labelled with its quality, language and group. */
export function TvVersionTile({ item, node, selected, onSelect, onUp, onDown }: Props) {
  const { languageTag, categoryName } = item
  return (
    <FocusTarget
      node={node}
      onSelect={onSelect}
      selectKeys={({ key }) => key === 'ok'}
      onKey={onKeys({ up: onUp, down: onDown })}
      aria-pressed={selected}
      className={`${styles.tile} ${selected ? styles.selected : ''}`}
    >
      <div className={styles.title}>{versionQualityLabel(item)}</div>
      <div className={styles.subtitle}>
        {languageTag ? `${languageTag.toUpperCase()} · ${categoryName}` : categoryName}
      </div>
    </FocusTarget>
  )
}

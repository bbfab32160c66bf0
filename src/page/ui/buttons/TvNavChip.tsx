import { type FocusNode, FocusTarget } from '../focus'
import { hapticLight } from '../haptics'
import { Icon } from '../icons/Icon'
import type { IconName } from '../icons/icons'
import { ShrinkToFit } from '../ShrinkToFit'
import styles from './TvNavChip.module.css'

interface Props {
  /** Empty if there is only room for the icon. */
  label: string
  /** Name for screen readers, needed if the label is empty. */
  name?: string
  icon: IconName
  selected: boolean
  showDot?: boolean
  node?: FocusNode
  onSelect: () => void
}

/** A tab that selects what a catalog screen shows. */
export function TvNavChip({ label, name = label, icon, selected, showDot = false, node, onSelect }: Props) {
  const press = () => {
    hapticLight()
    onSelect()
  }
  return (
    <FocusTarget
      node={node}
      label={`chip_${name}`}
      className={styles.place}
      aria-label={name}
      aria-pressed={selected}
      onSelect={press}
    >
      <div className={`${styles.chip} ${selected ? styles.selected : ''}`}>
        <ShrinkToFit>
          <span className={styles.content}>
            <Icon name={icon} size={18} />
            {label && <span className={styles.label}>{label}</span>}
          </span>
        </ShrinkToFit>
      </div>
      {showDot && <i className={styles.dot} />}
    </FocusTarget>
  )
}

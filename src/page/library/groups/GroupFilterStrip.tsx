/*
 * Renders one of two strips, depending on whether the given patterns are empty. It keeps no state:
 * both strips report a press on the filter control through `onManage`, and only the one with
 * active filters offers `onClear`.
 */
import type { GroupPatterns } from '../../../core/groups/prefixFilter'
import { FocusTarget } from '../../ui/focus'
import { Icon } from '../../ui/icons/Icon'
import styles from './GroupFilterStrip.module.css'
import { onlyHidesGroups, phoneGroupFiltersSummary } from './groupFiltersSummary'

interface Props {
  patterns: GroupPatterns
  onManage: () => void
  onClear: () => void
}

/** Shown above the groups on phones and tablets: the active filters, or how to create one. */
export const GroupFilterStrip = ({ patterns, onManage, onClear }: Props) => {
  const { include, exclude } = patterns
  // One pattern of either sort is enough to show the chip instead of the hint.
  if (include.length + exclude.length === 0) {
    return (
      <div className={styles.strip}>
        <p className={styles.hint}>Desliza un grupo a la izquierda para filtrar</p>
        <FocusTarget
          label="gf_manage"
          className={styles.manage}
          onSelect={onManage}
          aria-label="Gestionar filtros"
          title="Gestionar filtros"
        >
          <Icon name="filter" size={20} />
        </FocusTarget>
      </div>
    )
  }
  // `|| undefined` leaves the attribute out when it doesn't apply. Excluding only XXX sets
  // `data-hides` and shows "¬XXX"; including ES as well removes it.
  return (
    <div className={styles.strip}>
      <div className={styles.chip} data-hides={onlyHidesGroups(patterns) || undefined}>
        <FocusTarget label="gf_manage" className={styles.summary} onSelect={onManage}>
          <Icon name="filter" size={16} />
          <span className={styles.patterns}>{phoneGroupFiltersSummary(patterns)}</span>
        </FocusTarget>
        <FocusTarget label="gf_clear" className={styles.clear} onSelect={onClear}>
          Quitar
        </FocusTarget>
      </div>
    </div>
  )
}

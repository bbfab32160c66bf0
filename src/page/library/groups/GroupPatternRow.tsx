/*
 * Shows a prefix with its number of groups and two buttons, to include or exclude it. The row
 * keeps no state, so a press changes what is selected only once the parent passes another `mode`.
 */
import type { GroupPatternMode } from '../../../core/groups/patternMode'
import { GroupFilterToggleButton } from '../../ui/dialogs'
import type { FocusNode, KeyHandler } from '../../ui/focus'
import styles from './GroupPatternRow.module.css'

interface GroupPatternRowProps {
  pattern: string
  /** Number of groups with this prefix. */
  matchCount: number
  /**
   * A single value for both buttons, so they can't both be selected. Any value other than
   * 'include' and 'exclude' selects neither.
   */
  mode: GroupPatternMode
  /**
   * The parent owns the nodes, so it can focus either button itself.
   */
  includeNode: FocusNode
  excludeNode: FocusNode
  onInclude: () => void
  onExclude: () => void
  onIncludeKey: KeyHandler
  onExcludeKey: KeyHandler
}

/** One prefix in the filter manager. */
export const GroupPatternRow = ({ pattern, matchCount, mode, ...on }: GroupPatternRowProps) => (
  <div className={styles.row} data-mode={mode}>
    <span className={styles.pattern}>{pattern}</span>
    <span className={styles.count}>{matchCount}</span>
    <GroupFilterToggleButton
      label="Incluir"
      color="#81c995"
      selected={mode === 'include'}
      node={on.includeNode}
      onSelect={on.onInclude}
      onKey={on.onIncludeKey}
    />
    <GroupFilterToggleButton
      label="Excluir"
      color="var(--favorite)"
      selected={mode === 'exclude'}
      node={on.excludeNode}
      onSelect={on.onExclude}
      onKey={on.onExcludeKey}
    />
  </div>
)

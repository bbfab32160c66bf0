/*
 * Shows the active patterns as one pill that opens the filter manager or clears the filters.
 * FocusTarget gets the two actions as select and long press, and `useHeldKeys` gets them again for
 * the OK key. The summary and the "Suelta para borrar…" text are both always rendered; no
 * condition here chooses between them.
 */
import type { GroupPatterns } from '../../../core/groups/prefixFilter'
import { type FocusNode, FocusTarget, firstHandler, onKeys } from '../../ui/focus'
import { Icon } from '../../ui/icons/Icon'
import styles from './ActiveGroupFiltersRow.module.css'
import { groupFiltersSummary } from './groupFiltersSummary'
import { heldKeysOnly, useHeldKeys } from './useHeldKeys'

interface ActiveGroupFiltersRowProps {
  node: FocusNode
  patterns: GroupPatterns
  /** Opens the filter manager. */
  onSelect: () => void
  /** Called when OK is held or Escape is pressed. */
  onClear: () => void
  /**
   * Left has no callback, so the key map below leaves it out.
   */
  onUp: () => void
  onDown: () => void
  onRight: () => void
}

/** The active filters, shown above the list of groups. */
export const ActiveGroupFiltersRow = ({ node, patterns, ...on }: ActiveGroupFiltersRowProps) => {
  const held = useHeldKeys(node, { ok: { short: on.onSelect, long: on.onClear } })
  // Excluding "XXX" alone gives true; including "ES" as well gives false, and so do two empty
  // lists.
  const onlyHides = patterns.include.length === 0 && patterns.exclude.length > 0
  return (
    <div className={styles.strip} data-hides={onlyHides || undefined}>
      <FocusTarget
        className={styles.pill}
        node={node}
        onSelect={on.onSelect}
        onLongPress={on.onClear}
        selectKeys={heldKeysOnly}
        onKey={firstHandler(
          held.onKey,
          onKeys({ up: on.onUp, down: on.onDown, right: on.onRight, escape: on.onClear }, { repeats: true }),
        )}
        onFocusChange={held.onFocusChange}
      >
        <span className={styles.summary}>
          <Icon name="activeFilter" size={11} />
          <span>{groupFiltersSummary(patterns)}</span>
        </span>
        <span className={styles.clearing}>
          <Icon name="delete" size={11} />
          <span>Suelta para borrar…</span>
        </span>
      </FocusTarget>
    </div>
  )
}

/*
 * Draws one group and turns key presses, clicks and focus changes into the callbacks of its props.
 * The row decides only which callback fits, by the key and by how long it is held; the panel that
 * renders it does the moving and selecting. It keeps no selection of its own: `isCurrent` and
 * `isFavoriteGroup` come from outside.
 */
import { type FocusNode, FocusTarget, firstHandler, type KeyHandler, onKeys } from '../../ui/focus'
import { Icon } from '../../ui/icons/Icon'
import styles from './GroupListRow.module.css'
import { heldKeysOnly, useHeldKeys } from './useHeldKeys'

interface GroupListRowProps {
  groupName: string
  node: FocusNode
  isCurrent: boolean
  isFavoriteGroup: boolean
  onSelect: () => void
  /** Called when OK is held, and for a click on the star. */
  onLongPress: () => void
  /** Called for a short press of Left, and for Escape. */
  onLeft: () => void
  onLeftLongPress: () => void
  onRight: () => void
  /**
   * `repeated` is true while the arrow is held down. TvGroupPanel needs it to pace the steps, and
   * to stay in the list when a held Up reaches the first row.
   */
  onUp: (repeated: boolean) => void
  onDown: (repeated: boolean) => void
  onMenu: () => void
  onFocused: () => void
}

/** One group in the panel beside a TV grid. Its height is `rowExtent`. */
export const GroupListRow = ({ groupName, node, isCurrent, isFavoriteGroup, ...on }: GroupListRowProps) => {
  // OK and Left each have two meanings, told apart by how long the key is held.
  const held = useHeldKeys(node, {
    ok: { short: on.onSelect, long: on.onLongPress },
    left: { short: on.onLeft, long: on.onLeftLongPress },
  })
  const moves: KeyHandler = ({ key, phase }) => {
    // The phase 'up' is the release of a key, while the key 'up' is the arrow. Ignoring releases
    // keeps one press from moving twice.
    if (phase === 'up' || (key !== 'up' && key !== 'down')) return false
    const move = key === 'up' ? on.onUp : on.onDown
    move(phase === 'repeat')
    return true
  }
  return (
    <div className={styles.slot}>
      <FocusTarget
        className={styles.row}
        node={node}
        onSelect={on.onSelect}
        onLongPress={on.onLongPress}
        selectKeys={heldKeysOnly}
        onKey={firstHandler(
          held.onKey,
          moves,
          onKeys({ right: on.onRight, escape: on.onLeft, menu: on.onMenu }, { repeats: true }),
        )}
        onFocusChange={focused => {
          // `held` hears of both gaining and losing the focus, the panel only of gaining it.
          held.onFocusChange(focused)
          if (focused) on.onFocused()
        }}
        data-current={isCurrent || undefined}
        data-favorite={isFavoriteGroup || undefined}
      >
        <Icon className={styles.icon} name="group" size={14} />
        <span className={styles.name}>{groupName}</span>
        <span
          role="button"
          className={styles.star}
          aria-label="Favorito"
          onClick={event => {
            // Keeps the click from bubbling to the row around the star.
            event.stopPropagation()
            on.onLongPress()
          }}
        >
          <Icon name={isFavoriteGroup ? 'starred' : 'notStarred'} size={16} />
        </span>
      </FocusTarget>
    </div>
  )
}

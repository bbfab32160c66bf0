/*
 * Draws one button for each entry of `mainSections` and ties it to the focus node at the same
 * index in `shell.items`, so both lists need the same order. Selecting a button goes through
 * `shell.selectSection`, while the arrow handlers only call `focus()` on a neighbouring node. The
 * highlighted button follows `shell.currentIndex`.
 */
import { observer } from 'mobx-react-lite'
import type { FocusEvent } from 'react'
import { AppLogo } from '../../ui/brand/AppLogo'
import { FocusTarget, onKeys } from '../../ui/focus'
import { Icon } from '../../ui/icons/Icon'
import { ShrinkToFit } from '../../ui/ShrinkToFit'
import type { MainShellState } from './MainShellState'
import styles from './SideRail.module.css'
import { SideRailItemEntrance } from './SideRailItemEntrance'
import { mainSections } from './sections'

const count = mainSections.length

/** The section rail at the side, on tablets in landscape. Up and Down wrap around. */
export const SideRail = observer(({ shell }: { shell: MainShellState }) => {
  /** When the keyboard focus enters the rail from the page, moves it to the current section's button. */
  const onFocus = ({ currentTarget, target, relatedTarget }: FocusEvent) => {
    // `relatedTarget` is the element losing the focus. If it is null, `contains` returns false,
    // which counts as coming from outside. Moves between two buttons must not count, or the arrows
    // would be sent back to the current section.
    const comesFromOutside = !currentTarget.contains(relatedTarget)
    if (comesFromOutside && target.matches(':focus-visible')) shell.focusNavigation()
  }
  return (
    <nav className={styles.rail}>
      <AppLogo size={44} />
      <div className={styles.items} onFocus={onFocus}>
        {mainSections.map(({ id, icon, name }, index) => (
          <SideRailItemEntrance key={id} index={index}>
            <FocusTarget
              node={shell.items[index]}
              label={`side_rail_item_${index}`}
              aria-current={shell.currentIndex === index}
              className={styles.item}
              onSelect={() => shell.selectSection(index)}
              onKey={onKeys(
                {
                  // Adding `count` first avoids a negative index: with 6 sections, Up on index 0
                  // gives (0 + 6 - 1) % 6 = 5.
                  up: () => shell.items[(index + count - 1) % count]!.focus(),
                  down: () => shell.items[(index + 1) % count]!.focus(),
                },
                { repeats: true },
              )}
            >
              <Icon name={icon} className={styles.icon} />
              <div className={styles.label}>
                <ShrinkToFit smallest={0.8}>{name()}</ShrinkToFit>
              </div>
            </FocusTarget>
          </SideRailItemEntrance>
        ))}
      </div>
    </nav>
  )
})

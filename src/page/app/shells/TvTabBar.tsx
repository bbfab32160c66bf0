import { observer } from 'mobx-react-lite'
import { BrandWordmark } from '../../ui/brand/BrandWordmark'
import { FocusScope, FocusTarget, type KeyHandler, onKeys } from '../../ui/focus'
import { Icon } from '../../ui/icons/Icon'
import { tvSections } from './sections'
import type { TvShellState } from './TvShellState'
import styles from './TvTabBar.module.css'

/** The section tabs of the TV. Focusing a tab shows its page; OK and Down move the focus into the page. */
export const TvTabBar = observer(({ shell }: { shell: TvShellState }) => (
  <FocusScope
    node={shell.tabBar}
    className={styles.bar}
    data-nav-focused={shell.navFocused || undefined}
    onFocus={shell.onTabBarFocusMoved}
    onBlur={shell.onTabBarFocusMoved}
  >
    <BrandWordmark fontSize="var(--wordmark)" letterSpacing={1.5} weight={900} />
    <div className={styles.tabs} role="tablist">
      {tvSections.map((section, index) => (
        <TvShellTabItem key={section.id} shell={shell} index={index} />
      ))}
    </div>
  </FocusScope>
))

const TvShellTabItem = observer(({ shell, index }: { shell: TvShellState; index: number }) => {
  const { name, icon } = tvSections[index]!
  const open = () => shell.selectShellSection(index)
  const walk = (to: number) => (tvSections[to] ? () => shell.selectShellSectionKeepFocus(to) : undefined)
  const act = onKeys({ down: open, left: walk(index - 1), right: walk(index + 1) })
  return (
    <FocusTarget
      node={shell.tabs[index]}
      role="tab"
      aria-selected={shell.currentIndex === index}
      className={styles.tab}
      onSelect={open}
      onKey={press => act(press) || isHeldArrow(press)}
    >
      <Icon name={icon} className={styles.icon} />
      {name()}
    </FocusTarget>
  )
})

/** Ignores the repeats of a held arrow, so that each press moves by one tab only. */
const isHeldArrow: KeyHandler = ({ key, phase }) =>
  phase === 'repeat' && (key === 'left' || key === 'right' || key === 'down')

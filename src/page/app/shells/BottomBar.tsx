import { observer } from 'mobx-react-lite'
import { FocusTarget } from '../../ui/focus'
import { Icon } from '../../ui/icons/Icon'
import { ShrinkToFit } from '../../ui/ShrinkToFit'
import styles from './BottomBar.module.css'
import type { MainShellState } from './MainShellState'
import { mainSections } from './sections'

/** The section bar at the bottom, on phones and on tablets in portrait. */
export const BottomBar = observer(({ shell }: { shell: MainShellState }) => (
  <nav ref={keepMessagesAbove} className={styles.bar}>
    {mainSections.map(({ id, icon, name }, index) => (
      <FocusTarget
        key={id}
        node={shell.items[index]}
        label={`bottom_bar_item_${index}`}
        aria-current={shell.currentIndex === index}
        className={styles.item}
        onSelect={() => shell.selectSection(index)}
      >
        <Icon name={icon} className={styles.icon} />
        <div className={styles.label}>
          <ShrinkToFit smallest={0.8}>{name()}</ShrinkToFit>
        </div>
      </FocusTarget>
    ))}
  </nav>
))

function keepMessagesAbove(bar: HTMLElement | null) {
  if (!bar) return
  const { style } = document.documentElement
  const observer = new ResizeObserver(() => style.setProperty('--bottom-bar', `${bar.offsetHeight}px`))
  observer.observe(bar)
  return () => {
    observer.disconnect()
    style.removeProperty('--bottom-bar')
  }
}

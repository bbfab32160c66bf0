import { type FocusNode, FocusTarget, onKeys } from '../focus'
import { Icon } from '../icons/Icon'
import type { IconName } from '../icons/icons'
import { SlidingMarker } from './SlidingMarker'
import styles from './TvSegmentSwitch.module.css'

interface Props {
  segments: [{ label: string; icon: IconName }, { label: string; icon: IconName }]
  selectedIndex: number
  segmentNodes: [FocusNode, FocusNode]
  /** Called as soon as a segment gets the focus, even before OK is pressed. */
  onSelect: (index: number) => void
  onLeaveUp: () => void
  onLeaveDown: () => void
  onLeaveLeft: () => void
}

/** Two segments with a marker that slides behind the selected one. */
export function TvSegmentSwitch({ segments, selectedIndex, segmentNodes, onSelect, ...leave }: Props) {
  const selected = Math.max(0, Math.min(selectedIndex, 1))
  const keysOf = (index: number) =>
    onKeys(
      {
        left: index === 1 ? () => segmentNodes[0].focus() : leave.onLeaveLeft,
        right: () => segmentNodes[1].focus(),
        up: leave.onLeaveUp,
        escape: leave.onLeaveUp,
        down: leave.onLeaveDown,
      },
      { repeats: true },
    )

  return (
    <div className={styles.switch} role="tablist">
      {segments.map(({ label, icon }, index) => (
        <FocusTarget
          key={label}
          node={segmentNodes[index]!}
          role="tab"
          aria-selected={index === selected}
          className={`${styles.segment} ${index === selected ? styles.selected : ''}`}
          onSelect={() => onSelect(index)}
          onFocusChange={focused => focused && onSelect(index)}
          onKey={keysOf(index)}
        >
          <Icon name={icon} size={16} />
          {label}
        </FocusTarget>
      ))}
      <SlidingMarker behind={segmentNodes[selected]} />
    </div>
  )
}

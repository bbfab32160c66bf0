import { useLayoutEffect, useRef, useState } from 'react'
import { type FocusNode, FocusTarget, type KeyPress, onKeys } from '../focus'
import { Icon } from '../icons/Icon'
import type { IconName } from '../icons/icons'
import styles from './TvSegmentSwitch.module.css'

interface Props {
  segments: [{ label: string; icon: IconName }, { label: string; icon: IconName }]
  selectedIndex: number
  segmentNodes: [FocusNode, FocusNode]
  /** Told as soon as the focus lands on a segment: no OK is needed. */
  onSelect: (index: number) => void
  onLeaveUp: () => void
  onLeaveDown: () => void
  onLeaveLeft: () => void
}

/** Two segments with a marker that slides behind the selected one. */
export function TvSegmentSwitch({ segments, selectedIndex, segmentNodes, onSelect, ...leave }: Props) {
  const selected = Math.max(0, Math.min(selectedIndex, 1))
  const [marker, setMarker] = useState({ left: 3, width: 80 })
  const labels = segments.map(segment => segment.label).join()
  const last = useRef(marker)

  // biome-ignore lint/correctness/useExhaustiveDependencies: other labels, other widths
  useLayoutEffect(() => {
    const { element } = segmentNodes[selected]!
    if (!element) return
    const { offsetLeft: left, offsetWidth: width } = element
    if (left === last.current.left && width === last.current.width) return
    last.current = { left, width }
    setMarker(last.current)
  }, [selected, segmentNodes, labels])

  const keysOf = (index: number) => (press: KeyPress) =>
    onKeys(
      {
        left: index === 1 ? () => segmentNodes[0].focus() : leave.onLeaveLeft,
        right: () => segmentNodes[1].focus(),
        up: leave.onLeaveUp,
        escape: leave.onLeaveUp,
        down: leave.onLeaveDown,
      },
      { repeats: true },
    )(press)

  return (
    <div className={styles.switch} role="tablist">
      <i className={styles.marker} style={marker} />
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
    </div>
  )
}

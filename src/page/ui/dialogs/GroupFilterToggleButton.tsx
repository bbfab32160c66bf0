import type { CSSProperties } from 'react'
import { type FocusNode, FocusTarget, type KeyHandler } from '../focus'
import styles from './GroupFilterToggleButton.module.css'

interface Props {
  label: string
  /** Colour of the button while it is selected. */
  color: string
  selected: boolean
  node: FocusNode
  onSelect: () => void
  /** Called for every key event except the press of OK that selects; repeats and the release of OK are included. */
  onKey: KeyHandler
}

/** The "include" or "exclude" button beside a group prefix, such as "ES". */
export const GroupFilterToggleButton = ({ label, color, selected, node, onSelect, onKey }: Props) => (
  <FocusTarget
    node={node}
    onSelect={onSelect}
    selectKeys={({ key }) => key === 'ok'}
    onKey={press => !(press.key === 'ok' && press.phase === 'down') && onKey(press)}
    aria-pressed={selected}
    className={`${styles.button} ${selected ? styles.selected : ''}`}
    style={{ '--mode': color } as CSSProperties}
  >
    {label}
  </FocusTarget>
)

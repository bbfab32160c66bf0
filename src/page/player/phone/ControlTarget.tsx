import type { ReactNode } from 'react'
import { type FocusNode, TvFocusHighlight } from '../../ui/focus'
import { useDeviceLayout } from '../../window/layout'
import styles from './controls.module.css'

interface Props {
  children: ReactNode
  /** For its tooltip and for screen readers. */
  label: string
  /** Ends up in `data-focus`. */
  name: string
  radius: number
  onSelect: () => void
  node?: FocusNode | undefined
  onFocusChange?: ((focused: boolean) => void) | undefined
}

/**
 * Something over the picture to be pressed. Only the remote gives it the focus: elsewhere the keys go on meaning the
 * picture, whatever was tapped last.
 */
export const ControlTarget = ({ children, label, name, radius, onSelect, node, onFocusChange }: Props) => {
  const { tvLayout } = useDeviceLayout()
  if (!tvLayout)
    return (
      <div role="button" aria-label={label} title={label} className={styles.target} onClick={onSelect}>
        {children}
      </div>
    )
  return (
    <TvFocusHighlight
      label={`player_${name}`}
      borderRadius={radius}
      className={styles.tvTarget}
      node={node}
      onSelect={onSelect}
      onFocusChange={onFocusChange}
    >
      <div aria-label={label} title={label}>
        {children}
      </div>
    </TvFocusHighlight>
  )
}

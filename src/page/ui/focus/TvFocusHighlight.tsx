import type { CSSProperties, ReactNode } from 'react'
import { curves } from '../motion'
import { FocusTarget } from './FocusTarget'
import styles from './TvFocusHighlight.module.css'
import type { FocusTargetOptions } from './useFocusTarget'

/** `soft` is for long rows and list items. */
export type TvFocusIntensity = 'normal' | 'soft'

interface Props
  extends Pick<
    FocusTargetOptions,
    'node' | 'label' | 'onSelect' | 'autofocus' | 'onFocusChange' | 'onKey' | 'disabled'
  > {
  children: ReactNode
  borderRadius: number
  /** When focused, scrolls to 30 % of the way down the visible area. */
  ensureVisibleOnFocus?: boolean
  intensity?: TvFocusIntensity
  className?: string
}

const place = { alignment: 0.3, ms: 160, curve: curves.easeOut }

/** Makes its content a focus target that grows and glows on the TV. The space for the border is always reserved. */
export function TvFocusHighlight({
  children,
  borderRadius,
  ensureVisibleOnFocus = false,
  intensity = 'normal',
  className = '',
  ...target
}: Props) {
  return (
    <FocusTarget
      {...target}
      scrollTo={ensureVisibleOnFocus ? place : undefined}
      className={`${styles.highlight} ${styles[intensity]} ${className}`}
      style={{ '--radius': `${borderRadius}px` } as CSSProperties}
    >
      <div className={styles.content}>{children}</div>
    </FocusTarget>
  )
}

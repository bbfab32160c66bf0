import type { CSSProperties } from 'react'
import { type IconName, iconPath } from './icons'

interface IconProps {
  name: IconName
  /** 11 in a badge, 16 beside text, 20 in a row, 24 in a header, 30 in an empty state. */
  size?: number | string
  /** The colour of the text around it unless given. */
  color?: string
  className?: string
  style?: CSSProperties
}

/** Decoration beside a name; a control that shows nothing but an icon carries the label itself. */
export const Icon = ({ name, size = 20, color, className, style }: IconProps) => (
  <svg
    aria-hidden
    className={className}
    width={size}
    height={size}
    viewBox="0 -960 960 960"
    fill="currentColor"
    style={{ display: 'block', flex: 'none', color, ...style }}
  >
    <path d={iconPath(name)} />
  </svg>
)

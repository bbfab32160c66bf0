import type { CSSProperties } from 'react'
import { type IconName, iconPath } from './icons'

interface IconProps {
  name: IconName
  /** 11 in a badge, 16 beside text, 20 in a row, 24 in a header, 30 in an empty state. */
  size?: number | string
  /** The colour of the surrounding text by default. */
  color?: string
  className?: string
  style?: CSSProperties
}

/** Decorative, so screen readers skip it. A control that only shows an icon needs its own label. */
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

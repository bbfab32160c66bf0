import type { CSSProperties, ReactNode } from 'react'

interface Props {
  onSelect: () => void
  className: string | undefined
  style?: CSSProperties
  children: ReactNode
}

/** The name below a poster: a finger that taps it means the poster, which the remote and screen readers have for that. */
export const PosterName = ({ onSelect, style, ...name }: Props) => (
  <div {...name} style={{ cursor: 'pointer', ...style }} onClick={onSelect} />
)

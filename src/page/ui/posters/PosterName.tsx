import type { CSSProperties, ReactNode } from 'react'

interface Props {
  onSelect: () => void
  className: string | undefined
  style?: CSSProperties
  children: ReactNode
}

/** The name below a poster. Tapping it selects the poster; the remote and screen readers use the poster itself. */
export const PosterName = ({ onSelect, style, ...name }: Props) => (
  <div {...name} style={{ cursor: 'pointer', ...style }} onClick={onSelect} />
)

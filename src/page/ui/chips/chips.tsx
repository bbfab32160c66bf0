import type { ReactNode } from 'react'
import { type FocusNode, FocusTarget } from '../focus'
import styles from './chips.module.css'

/** A fact about a title: year, length, quality. `owned` marks what the user's lists hold, `accent` the rating. */
export const MetaChip = ({
  children,
  tone,
}: {
  children: ReactNode
  tone?: 'owned' | 'accent' | 'watched'
}) => (
  <span className={styles.meta} data-tone={tone}>
    {children}
  </span>
)

interface ChoiceChipProps {
  children: ReactNode
  selected: boolean
  onSelect: () => void
  /** `tinted` leaves room for a colour of its own, as in the list of colour presets. */
  look?: 'filled' | 'tinted'
  node?: FocusNode
  label?: string
  disabled?: boolean
}

/** One of a few ways to see the same thing. */
export const ChoiceChip = ({ children, selected, look = 'filled', ...target }: ChoiceChipProps) => (
  <FocusTarget {...target} className={styles.choice} data-look={look} aria-pressed={selected}>
    {children}
  </FocusTarget>
)

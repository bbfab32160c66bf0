import type { ReactNode } from 'react'
import { type FocusNode, FocusTarget } from '../focus'
import styles from './chips.module.css'

/** A fact about a title: year, length, quality. `owned` marks titles in the user's lists, `accent` the rating. */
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
  /** `tinted` leaves room for a colour sample, as in the list of colour presets. */
  look?: 'filled' | 'tinted'
  node?: FocusNode
  label?: string
  disabled?: boolean
}

/** Selects one of a few views of the same content. */
export const ChoiceChip = ({ children, selected, look = 'filled', ...target }: ChoiceChipProps) => (
  <FocusTarget {...target} className={styles.choice} data-look={look} aria-pressed={selected}>
    {children}
  </FocusTarget>
)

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
  /** How a selected chip looks: filled with the accent colour or, as in the settings, only tinted with it. */
  look?: 'filled' | 'tinted'
  node?: FocusNode
  label?: string
  disabled?: boolean
}

/** One of a few options, exactly one of which is selected. */
export const ChoiceChip = ({ children, selected, look = 'filled', ...target }: ChoiceChipProps) => (
  <FocusTarget {...target} className={styles.choice} data-look={look} aria-pressed={selected}>
    {children}
  </FocusTarget>
)

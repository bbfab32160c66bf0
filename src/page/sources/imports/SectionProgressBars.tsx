import type { CSSProperties } from 'react'
import { Icon } from '../../ui/icons/Icon'
import { ImportProgressBar } from '../../ui/progress'
import styles from './SectionProgressBars.module.css'

/** Progress of an import for each kind, 0 to 1. */
export interface SectionFractions {
  live: number
  series: number
  movies: number
}

const rows = [
  { kind: 'live', label: 'Live', start: 'rgb(0 212 255)', end: 'rgb(59 158 255)' },
  { kind: 'series', label: 'Series', start: 'rgb(155 89 255)', end: 'rgb(224 86 253)' },
  { kind: 'movies', label: 'Cine', start: 'rgb(255 159 67)', end: undefined },
] as const

export const SectionProgressBars = ({ fractions, color }: { fractions: SectionFractions; color: string }) => (
  <div className={styles.rows}>
    {rows.map(({ kind, label, start, end = color }) => {
      const fraction = fractions[kind]
      const state = fraction >= 1 ? 'complete' : fraction > 0 ? 'underway' : 'waiting'
      return (
        <div key={kind} className={styles.row} data-state={state} style={{ '--end': end } as CSSProperties}>
          <span className={styles.label}>{label}</span>
          <div className={styles.bar}>
            <ImportProgressBar value={fraction} color={color} startColor={start} endColor={end} compact />
          </div>
          {state === 'complete' && <Icon name="done" size={16} className={styles.done} />}
        </div>
      )
    })}
  </div>
)

/*
 * Draws a row of small labels with icons, the usual three unless the caller passes others.
 */
import { Icon } from '../icons/Icon'
import type { IconName } from '../icons/icons'
import styles from './brand.module.css'

const usualFeatures: [IconName, string][] = [
  ['live', 'Live TV'],
  ['movie', 'Cine'],
  ['assistant', 'IA'],
]

/**
 * Labels serve as React keys, so they must differ within a row.
 */
export const FeatureChipsRow = ({ features = usualFeatures }) => (
  <div className={styles.features}>
    {features.map(([icon, label]) => (
      <span key={label} className={styles.feature}>
        <Icon name={icon} size={14} color="rgb(var(--accent-rgb) / 85%)" />
        {label}
      </span>
    ))}
  </div>
)

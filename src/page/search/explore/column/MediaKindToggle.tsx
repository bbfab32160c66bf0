/*
 * Renders two buttons and marks the one that matches kind as pressed. It keeps no state: a
 * selection is only reported, and the mark moves when the parent passes the new kind back.
 * Selecting the active kind reports it again.
 */
import type { TitleKind } from '../../../../core/catalog'
import { FocusTarget } from '../../../ui/focus'
import { Icon } from '../../../ui/icons/Icon'
import styles from './MediaKindToggle.module.css'

interface Props {
  kind: TitleKind
  onKindChanged: (kind: TitleKind) => void
}

/** Switches a genre between films and series. */
export const MediaKindToggle = ({ kind, onKindChanged }: Props) => (
  <div className={styles.toggle}>
    <FocusTarget
      label="kind_movie"
      className={styles.kind}
      aria-pressed={kind === 'movie'}
      onSelect={() => onKindChanged('movie')}
    >
      <Icon name="movie" size={16} />
      CINE
    </FocusTarget>
    <FocusTarget
      label="kind_series"
      className={styles.kind}
      aria-pressed={kind === 'series'}
      onSelect={() => onKindChanged('series')}
    >
      <Icon name="series" size={16} />
      SERIES
    </FocusTarget>
  </div>
)

import { observer } from 'mobx-react-lite'
import { FocusTarget } from '../../ui/focus'
import { Icon } from '../../ui/icons/Icon'
import type { ExploreState } from './ExploreState'
import styles from './ResultsHeading.module.css'

/** Shows the query and a button to clear the search. */
export const ResultsHeading = observer(({ explore }: { explore: ExploreState }) => (
  <div className={styles.heading}>
    <h2>Resultados para "{explore.query}"</h2>
    <FocusTarget
      label="explore_close_results"
      className={styles.close}
      aria-label="Cerrar los resultados"
      onSelect={explore.clearSearch}
    >
      <Icon name="close" size={16} />
    </FocusTarget>
  </div>
))

import { FocusTarget } from '../../ui/focus'
import { Icon } from '../../ui/icons/Icon'
import styles from './HeaderSearchPill.module.css'

/** Looks like a search field and opens the search. */
export const HeaderSearchPill = ({ onSelect }: { onSelect: () => void }) => (
  <div className={styles.header}>
    <FocusTarget label="header_search" className={styles.pill} onSelect={onSelect}>
      <Icon name="search" size={17} className={styles.search} />
      <span className={styles.text}>Buscar películas, series, canales…</span>
      <Icon name="assistant" size={13} className={styles.assistant} />
    </FocusTarget>
  </div>
)

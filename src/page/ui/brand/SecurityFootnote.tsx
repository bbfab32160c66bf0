/*
 * Shows a fixed note beside a lock icon, independent of any state.
 */
import { Icon } from '../icons/Icon'
import styles from './brand.module.css'

export const SecurityFootnote = () => (
  <p className={styles.footnote}>
    <Icon name="lock" size={14} />
    <span>Listas cifradas localmente · Sincronización en la nube</span>
  </p>
)

import { FocusNode, FocusTarget } from '../../ui/focus'
import { TextButton } from '../../ui/forms/TextButton'
import { Icon } from '../../ui/icons/Icon'
import { openSettingsPage } from '../../window/sectionPages'
import styles from './AutoPasteBanner.module.css'

const settings = new FocusNode('auth_autopaste_settings')

/** Explains why fields fill in automatically. */
export const AutoPasteBanner = ({ isM3u, onHide }: { isM3u: boolean; onHide: () => void }) => (
  <aside className={styles.banner}>
    <Icon name="copy" size={18} color="var(--accent)" />
    <div className={styles.texts}>
      <b>Autopegado activo</b>
      <p>Copia y vuelve a la app para completar campos automáticamente.</p>
      <p>Orden recomendado: {isM3u ? 'URL M3U.' : 'Servidor -> Usuario -> Contraseña.'}</p>
      <TextButton label="Desactivar en Ajustes" onSelect={() => void openSettingsPage()} node={settings} />
    </div>
    <FocusTarget
      className={styles.hide}
      label="auth_autopaste_close"
      aria-label="Ocultar"
      title="Ocultar"
      onSelect={onHide}
    >
      <Icon name="close" size={16} />
    </FocusTarget>
  </aside>
)

import { AppDialog } from '../dialogs'
import { TvFocusHighlight } from '../focus'
import { Icon } from '../icons/Icon'
import styles from './ExternalLinkDialog.module.css'

interface Props {
  url: string
  /** Name of the linked page. */
  label: string
  onCopy: () => void
  close: (opens: boolean) => void
}

/** Asks before the user leaves the player for the browser. */
export const ExternalLinkDialog = ({ url, label, onCopy, close }: Props) => (
  <AppDialog
    icon="openExternal"
    title="Abrir enlace externo"
    content={
      <>
        <p>Esto abrirá tu navegador y saldrás de la app.</p>
        <TvFocusHighlight
          label="external_link_copy"
          className={styles.place}
          borderRadius={12}
          onSelect={onCopy}
        >
          <div className={styles.address}>
            <span>{new URL(url).host || url}</span>
            <Icon name="copy" size={16} />
          </div>
        </TvFocusHighlight>
      </>
    }
    actions={[
      { label: 'Cancelar', onSelect: () => close(false) },
      { label: `Abrir ${label}`, primary: true, autofocus: true, onSelect: () => close(true) },
    ]}
  />
)

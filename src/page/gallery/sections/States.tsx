/*
 * Shows the message that replaces a screen's content when a list is empty or something failed: two
 * neutral messages, with and without an action, and two errors that offer a retry.
 */
import { showSnackBar } from '../../ui/routes'
import { StateMessage } from '../../ui/states/StateMessage'
import styles from '../gallery.module.css'

/**
 * `as const` keeps the icon name a literal type. The first message spreads this and overrides
 * label and icon, but keeps the handler.
 */
const retry = { label: 'Reintentar', icon: 'refresh', onSelect: () => showSnackBar('…') } as const

export const States = () => (
  <div className={styles.halves}>
    <StateMessage
      icon="live"
      title="No hay canales disponibles"
      text="Añade una lista M3U o Xtream para empezar a ver TV en directo."
      action={{ ...retry, label: 'Añadir lista', icon: 'add' }}
    />
    <StateMessage icon="notFavorite" title="No tienes canales favoritos" />
    <StateMessage
      error
      icon="offline"
      title="Sin conexión al servidor"
      text="El servidor de tu lista no responde. Tus datos siguen aquí."
      action={retry}
    />
    <StateMessage
      error
      icon="playCircleOutline"
      title="No se pudo reproducir el contenido"
      text="El canal no envía señal en este momento."
      action={retry}
    />
  </div>
)

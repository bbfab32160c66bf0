import { FocusTarget } from '../../ui/focus'
import { HeaderIconButton } from '../../ui/frame'
import { Icon } from '../../ui/icons/Icon'
import type { IconName } from '../../ui/icons/icons'
import styles from './ListLoadErrorCard.module.css'

interface Props {
  /** Error message of the import. */
  reason: string
  isNetworkError: boolean
  /** How often the user has retried. */
  retryCount: number
  onRetry: () => void
  onExploreWithoutList: () => void
  /** Closes the card, which covers part of the page. */
  onClose: () => void
}

interface Stage {
  icon: IconName
  title: string
  text: string
  hint?: string
}

const restricted: Stage = {
  icon: 'shield',
  title: 'Posible restricción de red',
  text: 'Comprueba tu conexión de red. En algunos casos, si la red tiene un funcionamiento normal, puede deberse a una restricción en la conexión con la URL de tu lista. Te recomendamos contactar con ellos o utilizar una solución de Privacidad Digital (VPN) para restablecer la comunicación y garantizar una reproducción estable.',
  hint: 'Una vez resuelto, puedes recargar tu lista desde Ajustes → Recargar lista activa.',
}
const noConnection: Stage = {
  icon: 'offline',
  title: 'Sin conexión al servidor',
  text: 'No hemos podido conectar con tu lista. Verifica que tu conexión a internet esté activa y pulsa Reintentar cuando estés listo.',
}
const notLoaded = (reason: string): Stage => ({
  icon: 'errorOutline',
  title: 'No se pudo cargar la lista',
  text: reason,
})

/** Shown if the active list couldn't be imported: explains what may be wrong, and offers one next step. */
export const ListLoadErrorCard = ({
  reason,
  isNetworkError,
  retryCount,
  onRetry,
  onExploreWithoutList,
  onClose,
}: Props) => {
  const onTheWay = retryCount ? restricted : noConnection
  const { icon, title, text, hint } = isNetworkError ? onTheWay : notLoaded(reason)
  return (
    <div className={styles.card} role="alert">
      <h2 className={styles.title}>
        <Icon name={icon} size={20} color="var(--accent)" />
        {title}
        <HeaderIconButton icon="close" tooltip="Cerrar" onSelect={onClose} />
      </h2>
      <p className={styles.text}>{text}</p>
      {hint ? (
        <FocusTarget label="list_explore" className={styles.action} onSelect={onExploreWithoutList}>
          Explorar sin lista
        </FocusTarget>
      ) : (
        <FocusTarget label="list_retry" className={`${styles.action} ${styles.filled}`} onSelect={onRetry}>
          Reintentar
        </FocusTarget>
      )}
      {hint && <p className={styles.hint}>{hint}</p>}
    </div>
  )
}

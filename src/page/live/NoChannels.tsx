import { observer } from 'mobx-react-lite'
import type { CatalogSection } from '../data/CatalogSection'
import { openPlaylistManager } from '../sources/manager/openPlaylistManager'
import { StateMessage } from '../ui/states/StateMessage'
import { useAppObjects } from '../window/AppObjects'
import { useDeviceLayout } from '../window/layout'
import styles from './NoChannels.module.css'

/** Where channels would be. */
export const NoChannels = observer(({ section }: { section: CatalogSection }) => {
  const { catalog, imports } = useAppObjects()
  const isNarrow = useDeviceLayout().width < 760
  if (section.hasFailed) {
    return (
      <StateMessage
        error
        icon="error"
        title="No se pudieron cargar los canales"
        action={{ label: 'Reintentar', icon: 'refresh', onSelect: section.retry }}
      />
    )
  }
  if (section.isLoading || imports.isImporting) return <p className={styles.loading}>Cargando canales…</p>
  const title = 'No hay canales en esta sección'
  if (catalog.overview.of('live').count > 0) {
    const text = isNarrow
      ? 'Prueba con otro filtro o grupo.'
      : 'No hay canales con los filtros actuales. Prueba con otro grupo.'
    return <StateMessage icon="live" title={title} text={text} />
  }
  return (
    <div className={styles.empty}>
      <StateMessage
        icon="live"
        title={title}
        text={
          isNarrow
            ? 'Añade una lista para empezar.'
            : 'No hay canales disponibles. Añade o activa una lista M3U o Xtream desde el gestor de listas.'
        }
        action={{ label: 'Añadir mi propia lista', icon: 'add', onSelect: () => void openPlaylistManager() }}
      />
      <p className={styles.caption}>
        Te llevaremos al gestor de listas para configurarla en menos de 1 minuto.
      </p>
    </div>
  )
})

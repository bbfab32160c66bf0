import type { CatalogScreenState } from '../library/phone/CatalogScreenState'
import { NothingInSection } from '../library/phone/NothingInSection'

const title = 'No hay canales en esta sección'

/** Shown instead of the channels if there are none. */
export const NoChannels = ({ screen }: { screen: CatalogScreenState }) => (
  <NothingInSection
    screen={screen}
    icon="live"
    loading="Cargando canales…"
    failed="No se pudieron cargar los canales"
    reason={hasChannels =>
      hasChannels
        ? [
            title,
            'No hay canales con los filtros actuales. Prueba con otro grupo.',
            'Prueba con otro filtro o grupo.',
          ]
        : [
            title,
            'No hay canales disponibles. Añade o activa una lista M3U o Xtream desde el gestor de listas.',
            'Añade una lista para empezar.',
          ]
    }
  />
)

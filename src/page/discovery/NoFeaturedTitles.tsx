import { observer } from 'mobx-react-lite'
import { openPlaylistManager } from '../sources/manager/openPlaylistManager'
import { StateMessage } from '../ui/states/StateMessage'
import { useAppObjects } from '../window/AppObjects'
import { useDeviceLayout } from '../window/layout'

const add = {
  label: 'Añadir mi propia lista',
  icon: 'add',
  onSelect: () => void openPlaylistManager(),
} as const

/** Where a home has no large titles to show. */
export const NoFeaturedTitles = observer(() => {
  const { catalog } = useAppObjects()
  const { tvLayout } = useDeviceLayout()
  const title = 'No hay contenido destacado'
  if (!navigator.onLine) {
    return <StateMessage icon="offline" title={title} text="Sin conexión a internet. Comprueba tu red." />
  }
  if (catalog.providers.length > 0) return <StateMessage icon="movie" title={title} />
  // The remote has the settings for that.
  const action = tvLayout ? undefined : add
  return <StateMessage icon="movie" title={title} text="Añade una lista para empezar." action={action} />
})

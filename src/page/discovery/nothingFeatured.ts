import { openPlaylistManager } from '../sources/manager/openPlaylistManager'
import type { IconName } from '../ui/icons/icons'
import type { AppObjects } from '../window/AppObjects'
import { openSection } from '../window/SectionScope'
import type { HomeLists } from './HomeLists'

interface Nothing {
  icon: IconName
  title: string
  text?: string
  action?: { label: string; icon: IconName; onSelect: () => void }
}

const title = 'No hay contenido destacado'

/** What a home shows if it has no featured titles, and where that leads. */
export function nothingFeatured({ providers }: AppObjects['catalog'], { hasKey }: HomeLists): Nothing {
  if (hasKey && !navigator.onLine) {
    return { icon: 'offline', title, text: 'Sin conexión a internet. Comprueba tu red.' }
  }
  if (providers.length === 0) {
    const onSelect = () => void openPlaylistManager()
    const action = { label: 'Añadir mi propia lista', icon: 'add', onSelect } as const
    return { icon: 'movie', title, text: 'Añade una lista para empezar.', action }
  }
  // A list without films and series still has channels.
  const action = { label: 'Ver canales', icon: 'live', onSelect: () => openSection('live') } as const
  return { icon: 'movie', title, ...(hasKey ? {} : { action }) }
}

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

/** The message on a home screen without featured titles, and a button if there is something else to open. */
export function nothingFeatured({ providers }: AppObjects['catalog'], { hasKey }: HomeLists): Nothing {
  if (hasKey && !navigator.onLine) {
    return { icon: 'offline', title, text: 'Sin conexión a internet. Comprueba tu red.' }
  }
  if (providers.length === 0) {
    const onSelect = () => void openPlaylistManager()
    const action = { label: 'Añadir mi propia lista', icon: 'add', onSelect } as const
    return { icon: 'movie', title, text: 'Añade una lista para empezar.', action }
  }
  // Without a key for the metadata service, an empty home screen means that the list has no films or series. It may
  // still have channels.
  const action = { label: 'Ver canales', icon: 'live', onSelect: () => openSection('live') } as const
  return { icon: 'movie', title, ...(hasKey ? {} : { action }) }
}

import type { StreamItem } from '../../core/catalog'
import type { Favorites } from '../data/Favorites'
import { openActionSheet, SheetItemHeader } from '../library/tv/TvActionSheet'
import { bilingual } from '../window/language'

/** Opens the menu of a channel on the TV. */
export function openChannelActions(favorites: Favorites, channel: StreamItem, watch: () => void) {
  const isFavorite = favorites.isFavorite(channel)
  return openActionSheet({
    name: channel.name,
    width: 340,
    tone: 'ivory',
    header: <SheetItemHeader item={channel} icon="live" />,
    options: [
      { icon: 'play', label: bilingual('Ver canal ahora', 'Watch channel now'), action: watch },
      {
        icon: isFavorite ? 'favorite' : 'notFavorite',
        iconColor: 'var(--favorite)',
        label: isFavorite
          ? bilingual('Quitar de Mis Canales', 'Remove from My Channels')
          : bilingual('Añadir a Mis Canales', 'Add to My Channels'),
        action: () => void favorites.toggleFavorite(channel),
      },
      { icon: 'close', label: bilingual('Cerrar', 'Close') },
    ],
  })
}

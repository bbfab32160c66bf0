import type { StreamItem } from '../../../core/catalog'
import { versionTitle } from '../../../core/titles/shownTitle'
import type { CatalogState } from '../../data/CatalogState'
import { hapticLight, hapticMedium } from '../../ui/haptics'
import { openSheet, replaceSnackBar } from '../../ui/routes'
import { ConfirmHideRecent } from './ConfirmHideRecent'
import type { RecentItems } from './RecentItems'

/** Called when a tile is held on phones and tablets, except in the recently watched. */
export async function toggleTileFavorite({ favorites }: CatalogState, item: StreamItem) {
  const wasFavorite = favorites.isFavorite(item)
  if (item.type === 'live' && wasFavorite) hapticLight()
  else hapticMedium()
  await favorites.toggleFavorite(item)
  replaceSnackBar(wasFavorite ? 'Eliminado de favoritos' : 'Añadido a favoritos ❤️', {
    icon: 'success',
    durationMs: item.type === 'live' ? undefined : 2000,
  })
}

/** Called when a tile in the recently watched is held. Removes the item and its watch history. */
export async function hideRecentItem(recents: RecentItems, item: StreamItem) {
  if (!(await confirmHideRecent(versionTitle(item)))) return
  hapticMedium()
  await recents.hide(item)
  replaceSnackBar('Eliminado de Último visto', { icon: 'success' })
}

const confirmHideRecent = (name: string) =>
  openSheet<boolean>(close => <ConfirmHideRecent name={name} onAnswer={close} />, {
    radius: 18,
    background: '#14161c',
    label: 'Quitar de Último visto',
  })

import type { StreamItem } from '../../../core/catalog'
import { versionTitle } from '../../../core/titles/shownTitle'
import type { CatalogState } from '../../data/CatalogState'
import { hapticLight, hapticMedium } from '../../ui/haptics'
import { openSheet, replaceSnackBar } from '../../ui/routes'
import { ConfirmHideRecent } from './ConfirmHideRecent'
import type { RecentItems } from './RecentItems'

/**
 * Adds an item to the favourites or removes it from them. Called when the user holds its tile, except in the view of
 * recently watched items, where `hideRecentItem` is called instead.
 */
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

/**
 * After a confirmation, removes a recently watched item and deletes its watch history. Called when the user holds its
 * tile in the view of recently watched items.
 */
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

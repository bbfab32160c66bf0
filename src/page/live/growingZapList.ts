import type { StreamItem } from '../../core/catalog'
import type { CatalogSection } from '../data/CatalogSection'
import type { ChannelZapList } from '../player/startPlayback'

/** The channels to zap through in the player, including those that the screen hasn't loaded yet. */
export const growingZapList = (
  section: CatalogSection,
  { label, favoriteGroups }: Pick<ChannelZapList, 'label' | 'favoriteGroups'>,
): ChannelZapList => ({
  label,
  favoriteGroups,
  get channels(): readonly StreamItem[] {
    return section.items
  },
  loadMore: section.loadMore,
  get loadAll() {
    return section.hasMore ? section.loadAll : undefined
  },
})

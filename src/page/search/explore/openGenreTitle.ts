import type { StreamItem } from '../../../core/catalog'
import { openTitleDetails, openTmdbTitle, tmdbTitleInfo } from '../../details/openTitleDetails'
import type { HomeTitle } from '../../discovery/HomeLists'

/**
 * Opens the details of a title shown under a genre. If it comes from the user's lists, shows their item; otherwise the
 * details from the metadata service, with the user's copy if there is one.
 */
export const openGenreTitle = (title: HomeTitle, copy?: StreamItem): Promise<void> =>
  title.own
    ? openTitleDetails(title.own)
    : openTmdbTitle({ ...tmdbTitleInfo(title), origin: 'ia' }, { item: copy ?? null })

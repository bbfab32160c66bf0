import type { StreamItem } from '../../../core/catalog'
import { openTitleDetails, openTmdbTitle, tmdbTitleInfo } from '../../details/openTitleDetails'
import type { HomeTitle } from '../../discovery/HomeLists'

/**
 * Opens the details of a title shown under a genre: those of the user's item if the title comes from the user's list,
 * otherwise those from the metadata service, with the user's copy if there is one.
 */
export const openGenreTitle = (title: HomeTitle, copy?: StreamItem): Promise<void> =>
  title.own
    ? openTitleDetails(title.own)
    : openTmdbTitle({ ...tmdbTitleInfo(title), origin: 'ia' }, { item: copy ?? null })

import type { StreamItem } from '../../../core/catalog'
import { openTitleDetails, openTmdbTitle, tmdbTitleInfo } from '../../details/openTitleDetails'
import type { HomeTitle } from '../../discovery/HomeLists'

/** Shows a title's details from the metadata service, and the user's copy if there is one. */
export const openGenreTitle = (title: HomeTitle, copy?: StreamItem): Promise<void> =>
  title.own
    ? openTitleDetails(title.own)
    : openTmdbTitle({ ...tmdbTitleInfo(title), origin: 'ia' }, { item: copy ?? null })

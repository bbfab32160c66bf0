import type { StreamItem } from '../../../core/catalog'
import type { TmdbItem } from '../../../core/discovery/tmdbItem'
import { openTmdbTitle, tmdbTitleInfo } from '../../details/openTitleDetails'

/** Shows what the metadata service knows of a title, and the user's copy if there is one. */
export const openGenreTitle = (title: TmdbItem, copy?: StreamItem): Promise<void> =>
  openTmdbTitle({ ...tmdbTitleInfo(title), origin: 'ia' }, { item: copy ?? null })

import { openTitleDetails, openTmdbTitle } from '../details/openTitleDetails'
import type { HomeTitle } from './HomeLists'

/** The page of a title that a home shows. */
export const openHomeTitle = (title: HomeTitle): Promise<void> =>
  title.own ? openTitleDetails(title.own) : openTmdbTitle(title)

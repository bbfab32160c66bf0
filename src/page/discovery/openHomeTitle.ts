import { openTitleDetails, openTmdbTitle } from '../details/openTitleDetails'
import type { HomeTitle } from './HomeLists'

/** Opens the page of a title on a home or genre screen. */
export const openHomeTitle = (title: HomeTitle): Promise<void> =>
  title.own ? openTitleDetails(title.own, { isCopyChosen: false }) : openTmdbTitle(title)

import type { StreamItem } from '../../core/catalogue'
import type { TmdbItem } from '../../core/discovery/tmdbItem'
import { openPage, pageFade, replacePage } from '../ui/routes'
import type { AppObjects } from '../window/AppObjects'
import { windowLayout } from '../window/layout'
import { type TitleDetailsOptions, type TmdbTitleInfo, titlePages } from './titlePages'

const pagesOfLayout = () => titlePages[windowLayout.layout.tvLayout ? 'tv' : 'phone']

/** Shows the page of a film or series of the user's lists; resolves when it is closed again. */
export async function openTitleDetails(
  _app: AppObjects,
  item: StreamItem,
  options: TitleDetailsOptions = {},
): Promise<void> {
  const Page = await pagesOfLayout()[item.type === 'series' ? 'series' : 'movie']()
  await openPage<void>(close => <Page {...options} item={item} close={close} />)
}

/** Shows the page of a title that the metadata service has told of, whether the user has it or not. */
export async function openTmdbTitle(
  _app: AppObjects,
  title: TmdbItem | TmdbTitleInfo,
  /** Takes the place of the page that it is opened from. */
  { replaces = false } = {},
): Promise<void> {
  const info = 'media_type' in title ? infoOf(title) : title
  if (!(info.tmdbId > 0) || !info.title.trim()) return
  const Page = await pagesOfLayout().tmdbTitle()
  const open = replaces ? replacePage : openPage
  await open<void>(close => <Page title={info} close={close} />, { fade: pageFade })
}

const infoOf = (item: TmdbItem): TmdbTitleInfo => ({
  kind: item.media_type === 'tv' ? 'series' : 'movie',
  tmdbId: Number(item.id),
  title: item.title,
  posterUrl: item.poster_path,
  backdropUrl: item.backdrop_path,
})

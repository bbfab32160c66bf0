import type { StreamItem } from '../../core/catalog'
import { kindOfTmdbItem, type TmdbItem, titleOfTmdbItem } from '../../core/discovery/tmdbItem'
import { onKeys } from '../ui/focus'
import { closeToFirstPage, loadPage, openPage, pageFade, replacePage } from '../ui/routes'
import { windowLayout } from '../window/layout'
import { openSection } from '../window/SectionScope'
import { type TitleDetailsOptions, type TmdbTitleInfo, titlePages } from './titlePages'

const pages = () => titlePages[windowLayout.layout.tvLayout ? 'tv' : 'phone']

/** Ctrl+F or F3 closes all pages and opens the search section. */
const onKey = onKeys({
  find() {
    openSection('search')
    closeToFirstPage()
  },
})

/** Shows the page of a film or series from the user's lists; resolves when it is closed. */
export async function openTitleDetails(item: StreamItem, options: TitleDetailsOptions = {}): Promise<void> {
  const { factsFirst, ...rest } = options
  const Page = await loadPage(() => {
    if (item.type !== 'series') return pages().movie()
    return factsFirst ? pages().seriesFacts() : pages().series()
  })
  if (Page) await openPage<void>(close => <Page {...rest} item={item} close={close} />, { onKey })
}

interface TmdbTitleOptions {
  /** Replaces the current page instead of opening above it. */
  replaces?: boolean
  /** The user's own copy, if the caller knows it. */
  item?: StreamItem | null
}

/** Shows the page of a title from the metadata service, whether the user has it or not. */
export async function openTmdbTitle(
  title: TmdbItem | TmdbTitleInfo,
  { replaces = false, item }: TmdbTitleOptions = {},
): Promise<void> {
  const info = 'media_type' in title ? tmdbTitleInfo(title) : title
  if (!(info.tmdbId > 0) || !info.title.trim()) return
  const Page = await loadPage(() => pages().tmdbTitle())
  if (!Page) return
  const open = replaces ? replacePage : openPage
  await open<void>(close => <Page title={item ? { ...info, item } : info} close={close} />, {
    fade: pageFade,
    onKey,
  })
}

/** Converts an entry of the metadata service's lists into what a title's page needs. */
export const tmdbTitleInfo = (item: TmdbItem): TmdbTitleInfo => ({
  kind: kindOfTmdbItem(item),
  tmdbId: Number(item.id),
  title: item.title,
  known: titleOfTmdbItem(item),
  posterUrl: item.poster_path,
  backdropUrl: item.backdrop_path,
})

/*
 * Maps the paths for sending a list by code and for linking a television to their pages;
 * `newsPath` is shared with the television's page, whose iframe opens it.
 */
import type { LinkService } from './LinkService'
import { listPage } from './listPage'
import type { Pages } from './server'
import { newsPath, tvNews, tvPage } from './tvPage'

export function linkPagesOf(service: LinkService): Pages {
  return {
    '/vincular': listPage(service),
    '/tv': tvPage(service),
    [newsPath]: tvNews(service),
  }
}

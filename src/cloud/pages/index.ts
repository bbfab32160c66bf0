import type { CloudService } from '../CloudService'
import type { LinkService } from './LinkService'
import { listPage } from './listPage'
import { passwordPage } from './passwordPage'
import type { Pages } from './server'
import { newsPath, tvNews, tvPage } from './tvPage'

export function pagesOf(service: CloudService): Pages {
  return { '/password': passwordPage(service.passwordResets), ...linkPagesOf(service) }
}

export function linkPagesOf(service: LinkService): Pages {
  return {
    '/vincular': listPage(service),
    '/tv': tvPage(service),
    [newsPath]: tvNews(service),
  }
}

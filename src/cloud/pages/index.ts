import type { CloudService } from '../CloudService'
import { listPage } from './listPage'
import { passwordPage } from './passwordPage'
import type { Pages } from './server'
import { newsPath, tvNews, tvPage } from './tvPage'

export function pagesOf(service: CloudService): Pages {
  return {
    '/password': passwordPage(service.passwordResets),
    '/vincular': listPage(service),
    '/tv': tvPage(service),
    [newsPath]: tvNews(service),
  }
}

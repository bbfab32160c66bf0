/*
 * Puts the password page and the link pages into one table by path, all working on the same
 * service.
 */
import type { CloudService } from '../CloudService'
import { linkPagesOf } from './linkPages'
import { passwordPage } from './passwordPage'
import type { Pages } from './server'

export function pagesOf(service: CloudService): Pages {
  return { '/password': passwordPage(service.passwordResets), ...linkPagesOf(service) }
}

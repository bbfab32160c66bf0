import type { Fields } from '../../core/account/documents'
import type { TvLinks } from '../documents/tvLinks'
import type { UserDocuments } from '../documents/userDocuments'

/** What the pages that link devices need of the service, whatever it keeps its documents in. */
export interface LinkService {
  readonly tvLinks: TvLinks
  /** Nobody signs in to the pages: who knows a code may use it. `form` is the secret of the form that was sent. */
  codesFrom(clientAddress: string, form?: string): Pick<UserDocuments, 'read' | 'write' | 'update'>
  /** Adds a document to those of the user in its path. */
  addDocument(path: string, fields: Fields): Promise<void>
  pagesAddress(): Promise<string>
}

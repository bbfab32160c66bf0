import type { Fields } from '../../core/account/documents'
import type { TvLinks } from '../documents/tvLinks'
import type { UserDocuments } from '../documents/userDocuments'

/** What the pages for linking devices need from the service, wherever it stores its documents. */
export interface LinkService {
  readonly tvLinks: TvLinks
  /** The pages need no sign-in: anyone who knows a code may use it. `form` is the secret of the submitted form. */
  codesFrom(clientAddress: string, form?: string): Pick<UserDocuments, 'read' | 'write' | 'update'>
  /** Adds a document to those of the user in its path. */
  addDocument(path: string, fields: Fields): Promise<void>
  pagesAddress(): Promise<string>
}

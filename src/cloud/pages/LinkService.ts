import type { Fields } from '../../core/account/documents'
import type { TvLinks } from '../documents/tvLinks'
import type { UserDocuments } from '../documents/userDocuments'

/** What the pages for linking devices need from the service, wherever it stores its documents. */
export interface LinkService {
  readonly tvLinks: TvLinks
  /** Access to codes without sign-in: anyone who knows a code may use it. `form` is the secret of a submitted form. */
  codesFrom(clientAddress: string, form?: string): Pick<UserDocuments, 'read' | 'write' | 'update'>
  /** Stores a document of the user whose id is in its path, "users/UID/…". */
  addDocument(path: string, fields: Fields): Promise<void>
  pagesAddress(): Promise<string>
}

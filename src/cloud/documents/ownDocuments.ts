import { CloudError } from '../../core/account/cloudError'
import type { Fields } from '../../core/account/documents'
import type { StoredDocuments } from './documentStore'
import { mergeFields } from './fields'
import type { DocumentPlace } from './userDocuments'

const maxDocuments = 20_000

/** The user's own documents: the profile "users/UID" and everything below it. */
export class OwnDocuments implements DocumentPlace {
  readonly #uid: string
  readonly #store: StoredDocuments

  constructor(uid: string, store: StoredDocuments) {
    this.#uid = uid
    this.#store = store
  }

  holds(path: string) {
    return `${path}/`.startsWith(`users/${this.#uid}/`)
  }

  read(path: string) {
    return this.#store.get(path)?.fields ?? null
  }

  set(path: string, fields: Fields, merge: boolean) {
    const known = this.#store.get(path)
    if (!known && this.#store.countOf(this.#uid) >= maxDocuments) {
      throw new CloudError('documents', 'resource-exhausted', 'There are too many documents')
    }
    const merged = merge && known ? mergeFields(known.fields, fields) : fields
    this.#store.put({ path, owner: this.#uid, fields: merged })
  }

  update(path: string, fields: Fields) {
    const known = this.read(path)
    if (!known) throw new CloudError('documents', 'not-found', 'There is no such document')
    this.#store.put({ path, owner: this.#uid, fields: { ...known, ...fields } })
  }

  delete(path: string) {
    this.#store.delete(path)
  }
}

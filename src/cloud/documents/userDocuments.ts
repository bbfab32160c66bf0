import { CloudError } from '../../core/account/cloudError'
import type { CloudDocuments, DocumentWrite, Fields } from '../../core/account/documents'
import type { Clock } from '../../core/clock'
import type { StoredDocuments } from './documentStore'
import { checkedFields, fieldName } from './fields'

/** A set of documents with its own access rules. */
export interface DocumentPlace {
  holds(path: string): boolean
  /** Called before each access to a document; fails if the user has guessed too many codes. */
  admit?(path: string): void
  read(path: string): Fields | null
  set(path: string, fields: Fields, merge: boolean): void
  update(path: string, fields: Fields): void
  delete(path: string): void
}

const maxBatch = 500

/** What one user may access: the documents in the given places, and no others. */
export class UserDocuments implements Omit<CloudDocuments, 'listen'> {
  readonly #store: StoredDocuments
  readonly #clock: Clock
  readonly #places: DocumentPlace[]

  constructor(store: StoredDocuments, clock: Clock, places: DocumentPlace[]) {
    this.#store = store
    this.#clock = clock
    this.#places = places
  }

  async read(path: string) {
    return this.#admittedTo(path).read(path)
  }

  async write(writes: DocumentWrite[]) {
    if (!Array.isArray(writes) || writes.length > maxBatch) {
      throw new CloudError('documents', 'invalid-argument', `A batch can have at most ${maxBatch} writes`)
    }
    this.#store.transaction(() => {
      for (const write of writes) {
        const place = this.#admittedTo(write.path)
        if ('delete' in write) place.delete(write.path)
        else place.set(write.path, this.#checked(write.set), write.merge === true)
      }
    })
  }

  async update(path: string, fields: Fields) {
    this.#store.transaction(() => this.#admittedTo(path).update(path, this.#checked(fields)))
  }

  async findWithNull(collection: string, field: string) {
    if (!fieldName.test(field)) throw new CloudError('documents', 'invalid-argument', 'Invalid field name')
    // Users may search a collection if they may read the made-up document "any" in it. This excludes collections of
    // codes, in which "any" isn't a valid id.
    this.#placeOf(`${collection}/any`)
    return this.#store.findWithNull(collection, field)
  }

  /** Calls `tell` with the current document and after each change. */
  listen(path: string, tell: (fields: Fields | null) => void): Disposable {
    const place = this.#admittedTo(path)
    tell(place.read(path))
    return this.#store.listen(path, () => tell(place.read(path)))
  }

  #admittedTo(path: string): DocumentPlace {
    const place = this.#placeOf(path)
    place.admit?.(path)
    return place
  }

  #placeOf(path: string): DocumentPlace {
    const isDocument =
      typeof path === 'string' && /^[^/]{1,200}\/[^/]{1,200}(\/[^/]{1,200}\/[^/]{1,200}){0,3}$/.test(path)
    const place = isDocument && this.#places.find(place => place.holds(path))
    if (!place)
      throw new CloudError('documents', 'permission-denied', 'This user has no access to this document')
    return place
  }

  #checked(fields: unknown) {
    return checkedFields(fields, new Date(this.#clock.now()))
  }
}

/** Replaced by the service with its own time when it stores the document. */
export const serverTime = { $time: 'server' } as const

export type FieldValue =
  null | boolean | number | string | Date | typeof serverTime | FieldValue[] | { [name: string]: FieldValue }

export type Fields = { [name: string]: FieldValue }

export interface CloudDocument {
  id: string
  fields: Fields
}

export type DocumentWrite =
  /** Replaces the document or, with `merge`, only the given fields. Maps are merged field by field. */
  { path: string; set: Fields; merge?: boolean } | { path: string; delete: true }

/**
 * Documents have paths like "users/5f2/providers/7": collection, id, collection, id. Reading or writing anything that
 * the user has no access to fails with the code "permission-denied".
 *
 * Documents of the collections in `transferCodes.ts` hand something over to anyone who knows their code. For these, the
 * service alone decides, by its own clock:
 * - `write` fails with "already-exists" if the code is in use, whoever uses it;
 * - `update` completes a waiting document, once, for any user; it fails with "not-found", with "failed-precondition" if
 *   the document is already complete, and with "deadline-exceeded" if the code has expired;
 * - only the user who created the document can read what others add to it, or delete it;
 * - guessing codes ends with "too-many-requests".
 */
export interface CloudDocuments {
  read(path: string): Promise<Fields | null>
  /** Either all of the writes are stored or none. */
  write(writes: DocumentWrite[]): Promise<void>
  /** Changes fields of a document that exists; fails with "not-found" otherwise. */
  update(path: string, fields: Fields): Promise<void>
  /** The documents of a collection in which the field is null, not missing. Includes their ids. */
  findWithNull(collection: string, field: string): Promise<CloudDocument[]>
  /** Calls the listener with the current document and after each change; null if there is none. */
  listen(path: string, listener: (fields: Fields | null) => void): Promise<Disposable>
}
